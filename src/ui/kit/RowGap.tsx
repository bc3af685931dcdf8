/** In the place of table rows that aren't drawn. */
export const RowGap = ({ height }: { height: number }) => height > 0 && <tr aria-hidden style={{ height }} />;
