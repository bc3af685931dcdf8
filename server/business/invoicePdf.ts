import { dayInWords } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { Invoice, InvoiceLineItem, InvoiceParties } from "@/contract/invoices";
import { toPaisa } from "@/contract/rupees";
import { halfRateOf, halfTaxOf, totalInWords } from "@/rules/invoices/money";
import { placeOfSupplyOf } from "@/rules/invoices/placeOfSupply";
import { partiesOf } from "./invoiceParties";
import { drawPdf, type PdfContent, printedPicture } from "./pdf";

const rupees = new Intl.NumberFormat("en-IN", { minimumFractionDigits: 2, maximumFractionDigits: 2 });
const money = (amount: number) => `₹${rupees.format(amount)}`;
/** With all decimals that were typed: a thousand of them have to come to the line's amount. */
const prices = new Intl.NumberFormat("en-IN", { minimumFractionDigits: 2, maximumFractionDigits: 20 });

const INK = "#1c2430";
const FAINT = "#5b6675";
const BAND = "#eef2f9";

const caption = (text: string) => ({
  text: text.toUpperCase(),
  fontSize: 7,
  color: FAINT,
  characterSpacing: 0.6,
});
/** "GSTIN: 27…", or nothing without a value. */
const named = (label: string, value: string | undefined) => (value ? [`${label}: ${value}`] : []);
const stacked = (...lines: (string | undefined)[]) =>
  lines.filter((line) => line !== undefined && line !== "") as string[];

const ADDRESS = ["addressLine1", "addressLine2", "city", "state", "pincode"] as const;
type Address = { readonly [Field in (typeof ADDRESS)[number]]?: string };
const addressOf = (at: Address) => stacked(...ADDRESS.map((field) => at[field]));

/** A document as its page shows it, on paper. */
export async function invoicePdf(
  firm: Firm,
  invoice: Invoice,
): Promise<{ fileName: string; base64Data: string }> {
  const { documentNumber, issueDate, dueDate, note, lineItems } = invoice;
  const label = invoice.documentType === "proforma" ? "Proforma" : "Invoice";
  const { seller, client, account, logo: picture } = partiesOf(firm, invoice);
  const logo = picture && printedPicture(firm.files.need(picture.id).base64Data);

  const head = {
    columns: [
      ...(logo ? [{ image: logo, fit: [72, 56], width: 84 }] : []),
      {
        stack: [
          {
            text: seller.legalName,
            font: "Serif",
            bold: true,
            fontSize: 15,
            // So many capitals fit between logo and number.
            longestWord: 26,
            margin: [0, 0, 0, 2],
          },
          ...stacked(seller.tradeName, ...addressOf(seller)),
          ...named("Email", seller.businessEmail),
          ...named("Mobile", seller.mobile),
          ...named("GSTIN", seller.gstin),
          ...named("PAN", seller.pan),
        ],
      },
      {
        width: 150,
        alignment: "right",
        stack: [
          caption(`${label} No`),
          { text: documentNumber, bold: true, fontSize: 13, margin: [0, 1, 0, 4] },
          `${label} Date: ${dayInWords(issueDate)}`,
          `Due Date: ${dayInWords(dueDate)}`,
        ],
      },
    ],
  };
  const parties = { columns: [billedTo(client, label), bankDetails(account)], columnGap: 24 };

  const bytes = await drawPdf(
    {
      info: { title: `${label} ${documentNumber}` },
      pageMargins: [36, 36, 36, 44],
      defaultStyle: { font: "Sans", fontSize: 8.5, color: INK, lineHeight: 1.15 },
      content: [
        head,
        { ...parties, margin: [0, 20, 0, 16] },
        linesTable(lineItems),
        {
          text: [{ text: "Total in Words: ", color: FAINT }, totalInWords(invoice.totalPayable)],
          margin: [0, 10, 0, 14],
        },
        { columns: [SIGNATORY, paymentSummary(invoice)], columnGap: 24, unbreakable: true },
        ...(note ? [{ text: [{ text: "Note: ", bold: true }, note], margin: [0, 14, 0, 0] }] : []),
      ],
    },
    { behind: "invoices", whose: firm.askerId },
  );
  return { fileName: `${documentNumber}.pdf`, base64Data: bytes.toString("base64") };
}

function billedTo(client: InvoiceParties["client"], label: string): PdfContent {
  const supplied = placeOfSupplyOf(client);
  return {
    stack: [
      caption(`${label} To`),
      { text: client.businessName, bold: true, fontSize: 10, margin: [0, 2, 0, 1] },
      ...addressOf(client),
      ...named("GSTIN", client.gstin),
      ...named("Place of Supply", supplied?.place),
      ...named("State Code", supplied?.stateCode),
    ],
  };
}

function bankDetails(account: InvoiceParties["account"]): PdfContent {
  if (!account) return { stack: [caption("Bank Details"), "No bank account selected."] };
  return {
    stack: [
      caption("Bank Details"),
      { text: account.bankName, bold: true, fontSize: 10, margin: [0, 2, 0, 1] },
      ...named("Account Name", account.accountName),
      ...named("Account Number", account.accountNumber),
      ...named("IFSC", account.ifsc),
      ...named("Bank Branch", account.branch),
      ...named("Account Type", account.accountType),
      "Currency Code: INR",
    ],
  };
}

const HEADS = ["Description", "HSN/SAC", "Qty", "Price", "Amount", "SGST", "CGST", "Total"];
const FIRST_NUMBER = HEADS.indexOf("Qty");

/** Beside seven columns of numbers there is little room for long words. */
const LONGEST_WORD = 14;

/** What the paper has for the letters of a row, between its margins and the gaps. */
const ROW_WIDTH = 450;
/** Of a digit, beside the size of its letters. */
const DIGIT_WIDTH = 0.58;

/** Smaller letters where amounts are so long that the totals would be pushed off the paper. */
function fontSizeFor(rows: readonly (readonly string[])[]): number {
  const longest = HEADS.map(({ length }, column) =>
    column === 0
      ? LONGEST_WORD
      : Math.max(length, ...rows.flatMap((row) => row[column].split("\n").map((line) => line.length))),
  );
  const letters = longest.reduce((sum, length) => sum + length);
  return Math.min(8, ROW_WIDTH / (letters * DIGIT_WIDTH));
}

/** Its heads stand on each page. */
function linesTable(lines: readonly InvoiceLineItem[]): PdfContent {
  const rows = lines.map((line) => {
    const { description, hsnSac, quantity, price, amount, total, taxRatePercent = 0 } = line;
    const half = taxRatePercent
      ? `${money(halfTaxOf(toPaisa(total - amount)))}\n(${taxRatePercent / 2}%)`
      : "—";
    return [
      description,
      hsnSac || "—",
      String(quantity),
      `₹${prices.format(price)}`,
      money(amount),
      half,
      half,
      money(total),
    ];
  });
  const cells = (texts: string[], look = {}) =>
    texts.map((text, index) => ({
      text,
      alignment: index < FIRST_NUMBER ? "left" : "right",
      ...(index === 0 && { longestWord: LONGEST_WORD }),
      ...look,
    }));
  return {
    fontSize: fontSizeFor(rows),
    layout: "lines",
    table: {
      headerRows: 1,
      dontBreakRows: true,
      widths: ["*", "auto", "auto", "auto", "auto", "auto", "auto", "auto"],
      body: [
        cells(HEADS, { bold: true, color: FAINT, fillColor: BAND, noWrap: true }),
        ...rows.map((row) => cells(row)),
      ],
    },
  };
}

const SIGNATORY: PdfContent = {
  stack: [
    caption("Authorized Signatory"),
    { text: "This is an electronically generated document, no signature is required.", margin: [0, 2, 0, 0] },
  ],
};

function paymentSummary({
  lineItems,
  subTotal,
  taxTotal,
  totalPayable,
  amountPaid,
  balance,
}: Invoice): PdfContent {
  const halfRate = halfRateOf(lineItems);
  const half = (tax: string) => [halfRate ? `${tax} (${halfRate}%)` : tax, money(halfTaxOf(taxTotal))];
  const rows = [
    ["Sub Total", money(subTotal)],
    ...(taxTotal > 0 ? [half("SGST"), half("CGST")] : [["Tax Total", money(0)]]),
    ["Total", money(totalPayable)],
    ["Payment Made", `(-) ${money(amountPaid)}`],
    ["Balance", money(balance)],
  ];
  const strong = new Set(["Total", "Balance"]);
  return {
    layout: "noBorders",
    table: {
      widths: ["*", "auto"],
      body: rows.map(([name, amount]) => {
        const look = { bold: strong.has(name), fillColor: name === "Balance" ? BAND : undefined };
        return [
          { text: name, ...look },
          { text: amount, alignment: "right", ...look },
        ];
      }),
    },
  };
}
