/** The first stop of the Tab key: past some thirty buttons of the frame to the screen itself. */
export const SkipLink = () => (
  <button
    type="button"
    className="absolute top-1 left-1 z-10 [app-region:no-drag] h-7.5 rounded-control bg-brand px-3 font-semibold text-control text-on-brand outline-none not-focus-visible:sr-only"
    onClick={() => document.querySelector("main")?.focus()}
  >
    Skip to content
  </button>
);
