let openedModalCount = 0;

/** The number of modals opened since the app started. While it stays the same, no other modal has been opened. */
export const getOpenedModalCount = (): number => openedModalCount;

export const countOpenedModal = (): void => {
  openedModalCount += 1;
};
