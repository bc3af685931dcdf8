/** The shared props of all menus, lists and popovers: `<Popover.Content {...POPUP_PROPS}>`. */
export const POPUP_PROPS = {
  /** The minimum distance from the window's edges, in pixels. At the top, it keeps the title bar's buttons visible. */
  collisionPadding: { top: 46, right: 8, bottom: 8, left: 8 },
  /**
   * Prevents a closing popup from returning the focus to its trigger if another element has the focus by then, such as
   * the next field.
   */
  onCloseAutoFocus: (event: Event) => {
    if (document.activeElement !== document.body) event.preventDefault();
  },
};
