/** For keyboard users: skips the frame's thirty buttons, and moves the focus to the screen. */
export const SkipLink = () => (
  <button
    type="button"
    className="absolute top-1 left-1 z-10 [app-region:no-drag] h-7.5 rounded-control bg-brand px-3 font-semibold text-control text-on-brand outline-none not-focus-visible:sr-only"
    onClick={() => document.querySelector("main")?.focus()}
  >
    Skip to content
  </button>
);
