/** The share that is done, in whole percent. It is 100 only if everything is done, so 199 of 200 are 99 %. */
export const percentOf = (done: number, total: number): number =>
  total > 0 ? Math.min(Math.round((done * 100) / total), done < total ? 99 : 100) : 0;
