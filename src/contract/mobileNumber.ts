/**
 * Returns "+919876543210" for "98765 43210", "098765 43210" and "+91 98765 43210". Numbers without a country code count
 * as Indian. Undefined if the text isn't exactly one complete number.
 */
export function normalizeMobileNumber(typed: string): string | undefined {
  if (!/^[\d\s().+-]+$/.test(typed)) return undefined;
  // Screens add the selected country code in front of the typed number, which may already have one.
  const start = typed.lastIndexOf("+") + 1;
  const digits = typed.slice(start).replace(/\D/g, "");
  const indian = digits.match(start > 0 ? /^91(?:0|91)*([6-9]\d{9})$/ : /^(?:0|91)*([6-9]\d{9})$/);
  if (indian) return `+91${indian[1]}`;
  // In Britain and the Emirates, numbers have a leading 0 only in calls within the country.
  const foreign = digits.replace(/^(44|971)0/, "$1");
  return start > 0 && /^(?!91)[1-9]\d{7,14}$/.test(foreign) ? `+${foreign}` : undefined;
}
