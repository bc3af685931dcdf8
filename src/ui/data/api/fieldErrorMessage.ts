import { capitalize } from "@/ui/kit/text";

const ABBREVIATIONS =
  /^(cin|din|dob|doi|dsc|esi|gst|gstin|hsn|iec|ifsc|lut|oop|pan|pf|ptec|ptrc|sac|tan|tat|udin|upi|url)$/;

/** Returns "Legal name" for "legalName", "Client" for "clientId", and "HSN/SAC" for "hsnSac". */
function fieldLabel(field: string): string {
  const words = field
    .replace(/(?<=.)Ids?$/, "")
    .replace(/[A-Z]/g, (capital) => ` ${capital.toLowerCase()}`)
    .split(" ")
    .map((word) => (ABBREVIATIONS.test(word) ? word.toUpperCase() : word));
  return capitalize(words.join(" ").replace(/\b([A-Z]{2,}) (?=[A-Z]{2,}\b)/g, "$1/"));
}

/**
 * Describes the first invalid field: "Line 3, Price: This must be at least 0." The label defaults to the field's
 * name.
 */
export function fieldErrorMessage(fieldErrors: Record<string, string[]>, label?: string): string {
  const [path, [message]] = Object.entries(fieldErrors)[0];
  const names = path.split(".");
  const field = names.findLast((name) => !/^\d+$/.test(name))!;
  // These messages are complete without a field name.
  if (field === "base64Data" || field === "(root)") return message;
  const index = Number(names.at(-2));
  // The position in `rows` isn't the row number in the imported file, so it is left out.
  const line = names[0] === "rows" || Number.isNaN(index) ? "" : `Line ${index + 1}, `;
  return `${line}${label ?? fieldLabel(field)}: ${message}`;
}
