/** A number alone, before "%", and after "GST" or "@". Some write a comma before its decimals. */
const ALONE = /^(\d+(?:[.,]\d+)?)$/;
const NAMED = [/(\d+(?:[.,]\d+)?)\s*%/, /(?:GST|@)\W*(\d+(?:[.,]\d+)?)/i];

const numberIn = (figure: string) => Number(figure.replace(",", "."));

/** 18 for "GST 18%", "GST @ 18", "18,00" and 0.18. None for a label that names no rate, as "Exempt from GST" does. */
export function parseTaxPercent(label: string): number | undefined {
  const [, alone] = ALONE.exec(label.trim()) ?? [];
  const [, named] = NAMED.map((pattern) => pattern.exec(label)).find(Boolean) ?? [];
  const figure = alone ?? named;
  if (!figure) return undefined;
  const number = numberIn(figure);
  // Spreadsheets keep a cell that shows 18% as 0.18.
  const percent = alone && number < 1 ? Number((number * 100).toFixed(4)) : number;
  return percent <= 100 ? percent : undefined;
}
