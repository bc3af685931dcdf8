/** How much of something is done, in whole per cent. 100 means all of it. */
export const percentOf = (done: number, all: number): number =>
  all > 0 ? Math.min(Math.round((done * 100) / all), done < all ? 99 : 100) : 0;
