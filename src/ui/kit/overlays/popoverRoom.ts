/** How far menus and lists stay from the window's edges. At the top lies the title bar, whose buttons stay free. */
export const POPOVER_ROOM = { top: 46, right: 8, bottom: 8, left: 8 };
