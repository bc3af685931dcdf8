/**
 * The one form of a mobile number, "+919876543210", however it was typed: "98765 43210", "098765 43210" and
 * "+91 98765 43210" are the same. Without a country code it is an Indian one. Undefined when it is no whole number.
 */
export function mobileNumberIn(typed: string): string | undefined {
  if (!/^[\d\s().+-]+$/.test(typed)) return undefined;
  // Screens put the chosen country code in front of what was typed, which may bring its own.
  const start = typed.lastIndexOf("+") + 1;
  const digits = typed.slice(start).replace(/\D/g, "");
  const indian = digits.match(start > 0 ? /^91(?:0|91)*([6-9]\d{9})$/ : /^(?:0|91)*([6-9]\d{9})$/);
  if (indian) return `+91${indian[1]}`;
  // In Britain and the Emirates too, a 0 is only dialled at home.
  const foreign = digits.replace(/^(44|971)0/, "$1");
  return start > 0 && /^(?!91)[1-9]\d{7,14}$/.test(foreign) ? `+${foreign}` : undefined;
}
