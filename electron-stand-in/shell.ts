/** The addresses that the host had opened outside; nothing is really started. */
export const openedLinks: string[] = [];

export const shell = {
  async openExternal(url: string) {
    openedLinks.push(url);
  },
};
