let opened = 0;

/** How many modals have been opened so far. While the number stays, the user is in the same one. */
export const modalsOpened = (): number => opened;

export const countModal = (): void => {
  opened += 1;
};
