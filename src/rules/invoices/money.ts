import type { InvoiceLineItem } from "@/contract/invoices";
import { roundToPaise } from "@/contract/rupees";

type Priced = Pick<InvoiceLineItem, "quantity" | "price" | "taxRatePercent">;

/** Adds up rupees, whose sums drift by less than a paisa. */
export const sumRupees = (rupees: readonly number[]): number =>
  roundToPaise(rupees.reduce((sum, each) => sum + each, 0));

/** An amount in parts as large as these, to the paisa. What doesn't divide falls to the last one. */
export function splitInProportion(rupees: number, parts: readonly number[]): number[] {
  // In whole paise: the product of two amounts would no longer hold them.
  const [amount, ...sizes] = [rupees, ...parts].map((each) => BigInt(Math.round(each * 100)));
  const all = sizes.reduce((sum, size) => sum + size, 0n);
  const first = sizes.slice(0, -1).map((size) => (all === 0n ? 0 : Number((amount * size) / all) / 100));
  return [...first, roundToPaise(rupees - sumRupees(first))];
}

/** What a line costs before, for and with its tax. */
export function lineAmounts({ quantity, price, taxRatePercent = 0 }: Priced) {
  const amount = roundToPaise(quantity * price);
  const tax = roundToPaise(amount * (taxRatePercent / 100));
  return { amount, tax, total: roundToPaise(amount + tax) };
}

/** What a document comes to: the sums of its rounded lines. */
export function documentTotals(lines: readonly Priced[]) {
  const amounts = lines.map(lineAmounts);
  const subTotal = sumRupees(amounts.map(({ amount }) => amount));
  const taxTotal = sumRupees(amounts.map(({ tax }) => tax));
  return { subTotal, taxTotal, totalPayable: roundToPaise(subTotal + taxTotal) };
}

/** SGST or CGST, which are the same half of a tax. Both are rounded, so together they may be a paisa more. */
export const halfTax = (tax: number): number => roundToPaise(tax / 2);

/** Half the GST rate of the lines that are taxed, while they all have the same. */
export function halfTaxRate(lines: readonly Pick<Priced, "taxRatePercent">[]): number | undefined {
  const [rate, ...others] = new Set(lines.flatMap(({ taxRatePercent }) => taxRatePercent || []));
  return rate && others.length === 0 ? rate / 2 : undefined;
}

const ONES =
  " One Two Three Four Five Six Seven Eight Nine Ten Eleven Twelve Thirteen Fourteen Fifteen Sixteen Seventeen Eighteen Nineteen".split(
    " ",
  );
const TENS = "  Twenty Thirty Forty Fifty Sixty Seventy Eighty Ninety".split(" ");
const CRORE = 10_000_000;

const twoDigits = (number: number): string =>
  number < ONES.length
    ? ONES[number]
    : [TENS[Math.floor(number / 10)], ONES[number % 10]].filter(Boolean).join(" ");

/** Up to 1,999, which is "Nineteen Hundred Ninety Nine". */
function hundreds(number: number): string {
  const count = Math.floor(number / 100);
  return [count > 0 && `${ONES[count]} Hundred`, twoDigits(number % 100)].filter(Boolean).join(" ");
}

function inWords(rupees: number): string {
  const crores = Math.floor(rupees / CRORE);
  const groups = [
    [crores < 2000 ? hundreds(crores) : inWords(crores), "Crore"],
    [twoDigits(Math.floor((rupees % CRORE) / 100_000)), "Lakh"],
    [twoDigits(Math.floor((rupees % 100_000) / 1000)), "Thousand"],
    [hundreds(rupees % 1000), ""],
  ];
  return groups
    .filter(([count]) => count)
    .flat()
    .filter(Boolean)
    .join(" ");
}

/** "INR One Lakh Eighteen Thousand Only": whole rupees, halves up. */
export const totalInWords = (rupees: number): string => `INR ${inWords(Math.round(rupees)) || "Zero"} Only`;
