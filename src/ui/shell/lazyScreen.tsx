import { type ComponentType, useEffect, useState } from "react";

/**
 * Creates a screen whose file is loaded when the screen is first shown. With React's `lazy`, each screen would open with
 * a delay, because React waits up to 300 ms before it replaces a placeholder.
 */
export function lazyScreen<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  let loadedScreen: ComponentType<Props> | undefined;
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each screen, outside of all components
  return function LazyScreen(props: Props) {
    const [Screen, setScreen] = useState(() => loadedScreen);
    useEffect(() => {
      if (Screen) return;
      load().then(
        (screen) => {
          loadedScreen = screen;
          setScreen(() => screen);
        },
        (error) =>
          // Thrown while rendering, so that `ScreenErrorBoundary` catches the error.
          setScreen(() => {
            throw error;
          }),
      );
    }, [Screen]);
    return Screen && <Screen {...props} />;
  };
}
