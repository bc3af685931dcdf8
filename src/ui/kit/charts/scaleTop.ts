/** Where a chart's scale ends: its highest value rounded up at the first digit, so that 101 gives 200. */
export function scaleTop(values: readonly number[]): number {
  const highest = Math.max(...values, 1);
  const place = 10 ** Math.floor(Math.log10(highest));
  return Math.ceil(highest / place) * place;
}
