import type { InvoiceLineItem } from "@/contract/invoices";
import { roundToPaise } from "@/contract/rupees";

type PricedLine = Pick<InvoiceLineItem, "quantity" | "price" | "taxRatePercent">;

/** Adds amounts, and removes the rounding errors of floating-point numbers. */
export const sumRupees = (rupees: readonly number[]): number =>
  roundToPaise(rupees.reduce((sum, each) => sum + each, 0));

/** Splits an amount in the proportion of `parts`. The last share contains the paise that can't be divided. */
export function splitInProportion(rupees: number, parts: readonly number[]): number[] {
  // BigInt in paise, because the product of two amounts can be too large for an exact number.
  const [amount, ...sizes] = [rupees, ...parts].map((each) => BigInt(Math.round(each * 100)));
  const total = sizes.reduce((sum, size) => sum + size, 0n);
  const firstShares = sizes
    .slice(0, -1)
    .map((size) => (total === 0n ? 0 : Number((amount * size) / total) / 100));
  return [...firstShares, roundToPaise(rupees - sumRupees(firstShares))];
}

/** A line's amount before tax, its tax, and its total with tax. */
export function lineAmounts({ quantity, price, taxRatePercent = 0 }: PricedLine) {
  const amount = roundToPaise(quantity * price);
  const tax = roundToPaise(amount * (taxRatePercent / 100));
  return { amount, tax, total: roundToPaise(amount + tax) };
}

/** The totals of an invoice or proforma. Each line is rounded before it is added. */
export function documentTotals(lines: readonly PricedLine[]) {
  const amounts = lines.map(lineAmounts);
  const subTotal = sumRupees(amounts.map(({ amount }) => amount));
  const taxTotal = sumRupees(amounts.map(({ tax }) => tax));
  return { subTotal, taxTotal, totalPayable: roundToPaise(subTotal + taxTotal) };
}

/** SGST and CGST are each half of the tax. As both are rounded, their sum can be a paisa higher than the tax. */
export const halfTax = (tax: number): number => roundToPaise(tax / 2);

/** Half of the GST rate, or undefined if the taxed lines have different rates. */
export function halfTaxRate(lines: readonly Pick<PricedLine, "taxRatePercent">[]): number | undefined {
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

/** Supports numbers up to 1,999, which is "Nineteen Hundred Ninety Nine". */
function hundredsInWords(number: number): string {
  const count = Math.floor(number / 100);
  return [count > 0 && `${ONES[count]} Hundred`, twoDigits(number % 100)].filter(Boolean).join(" ");
}

function rupeesInWords(rupees: number): string {
  const crores = Math.floor(rupees / CRORE);
  const groups = [
    [crores < 2000 ? hundredsInWords(crores) : rupeesInWords(crores), "Crore"],
    [twoDigits(Math.floor((rupees % CRORE) / 100_000)), "Lakh"],
    [twoDigits(Math.floor((rupees % 100_000) / 1000)), "Thousand"],
    [hundredsInWords(rupees % 1000), ""],
  ];
  return groups
    .filter(([count]) => count)
    .flat()
    .filter(Boolean)
    .join(" ");
}

/** Such as "INR One Lakh Eighteen Thousand Only". The amount is rounded to whole rupees. */
export const totalInWords = (rupees: number): string =>
  `INR ${rupeesInWords(Math.round(rupees)) || "Zero"} Only`;
