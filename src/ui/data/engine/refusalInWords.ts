import { capitalized } from "@/ui/kit/words";

const ABBREVIATIONS =
  /^(cin|din|dob|doi|dsc|esi|gst|gstin|hsn|iec|ifsc|lut|oop|pan|pf|ptec|ptrc|sac|tan|tat|udin|upi|url)$/;

/** "legalName" is "Legal name", "clientId" "Client", "hsnSac" "HSN/SAC". */
function inWords(field: string): string {
  const words = field
    .replace(/(?<=.)Ids?$/, "")
    .replace(/[A-Z]/g, (capital) => ` ${capital.toLowerCase()}`)
    .split(" ")
    .map((word) => (ABBREVIATIONS.test(word) ? word.toUpperCase() : word));
  return capitalized(words.join(" ").replace(/\b([A-Z]{2,}) (?=[A-Z]{2,}\b)/g, "$1/"));
}

/** What the first refused field is, by its label where that is known, and why: "Line 3, Price: This must be at least 0." */
export function refusalInWords(fieldErrors: Record<string, string[]>, label?: string): string {
  const [path, [message]] = Object.entries(fieldErrors)[0];
  const names = path.split(".");
  const field = names.findLast((name) => !/^\d+$/.test(name))!;
  // A file says itself what is wrong with it, and some rules are about the whole.
  if (field === "base64Data" || field === "(root)") return message;
  const place = Number(names.at(-2));
  // The rows of an import are counted in its file, which only the import knows.
  const line = names[0] === "rows" || Number.isNaN(place) ? "" : `Line ${place + 1}, `;
  return `${line}${label ?? inWords(field)}: ${message}`;
}
