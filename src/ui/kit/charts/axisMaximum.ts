/** Rounds the highest value of a chart up to one significant digit: 101 becomes 200. */
export function axisMaximum(values: readonly number[]): number {
  const highest = Math.max(...values, 1);
  const magnitude = 10 ** Math.floor(Math.log10(highest));
  return Math.ceil(highest / magnitude) * magnitude;
}
