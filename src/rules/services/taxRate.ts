// A number, either alone, before "%", or after "GST" or "@". Some users write a comma as its decimal point.
const NUMBER_ONLY = /^(\d+(?:[.,]\d+)?)$/;
const NUMBER_IN_TEXT = [/(\d+(?:[.,]\d+)?)\s*%/, /(?:GST|@)\W*(\d+(?:[.,]\d+)?)/i];

const parseDecimal = (figure: string) => Number(figure.replace(",", "."));

/**
 * Returns 18 for "GST 18%", "GST @ 18", "18,00" and 0.18. Undefined if the label contains no rate, such as "Exempt
 * from GST".
 */
export function parseTaxPercent(label: string): number | undefined {
  const [, wholeText] = NUMBER_ONLY.exec(label.trim()) ?? [];
  const [, numberInText] = NUMBER_IN_TEXT.map((pattern) => pattern.exec(label)).find(Boolean) ?? [];
  const numberText = wholeText ?? numberInText;
  if (!numberText) return undefined;
  const number = parseDecimal(numberText);
  // A cell that shows 18% contains 0.18.
  const percent = wholeText && number < 1 ? Number((number * 100).toFixed(4)) : number;
  return percent <= 100 ? percent : undefined;
}
