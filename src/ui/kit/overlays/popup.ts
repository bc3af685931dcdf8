/** What all menus, lists and popovers have in common: `<Popover.Content {...POPUP}>`. */
export const POPUP = {
  /** How far they stay from the window's edges. At the top lies the title bar, whose buttons stay free. */
  collisionPadding: { top: 46, right: 8, bottom: 8, left: 8 },
  /**
   * A closed one gives the focus back a moment later. By then the user may type in the next field, or what he chose has
   * led elsewhere.
   */
  onCloseAutoFocus: (event: Event) => {
    if (document.activeElement !== document.body) event.preventDefault();
  },
};
