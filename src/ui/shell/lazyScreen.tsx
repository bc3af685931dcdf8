import { type ComponentType, useEffect, useState } from "react";

/**
 * A screen whose file loads when it is first shown. React's own `lazy` holds a screen back for 300 ms after anything
 * has stood in its place, so that each would open with a pause.
 */
export function lazyScreen<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  let loaded: ComponentType<Props> | undefined;
  // biome-ignore lint/correctness/noComponentHookFactories: made once for each screen, outside of all components
  return function LazyScreen(props: Props) {
    const [Screen, setScreen] = useState(() => loaded);
    useEffect(() => {
      if (Screen) return;
      load().then(
        (screen) => {
          loaded = screen;
          setScreen(() => screen);
        },
        (error) =>
          // Thrown while drawing, where the boundary around the screen catches it.
          setScreen(() => {
            throw error;
          }),
      );
    }, [Screen]);
    return Screen && <Screen {...props} />;
  };
}
