/** The URLs that the app has opened in the browser or in another program. The stand-in doesn't really open them. */
export const openedLinks: string[] = [];

export const shell = {
  async openExternal(url: string) {
    openedLinks.push(url);
  },
};
