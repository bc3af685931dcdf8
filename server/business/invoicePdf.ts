import { formatDay } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { Invoice, InvoiceLineItem, InvoiceParties } from "@/contract/invoices";
import { roundToPaise } from "@/contract/rupees";
import { halfTax, halfTaxRate, totalInWords } from "@/rules/invoices/money";
import { getPlaceOfSupply } from "@/rules/invoices/placeOfSupply";
import { partiesOnDocument } from "./invoiceParties";
import { drawPdf, type PdfContent, toPrintableImage } from "./pdf";

const rupeeFormat = new Intl.NumberFormat("en-IN", { minimumFractionDigits: 2, maximumFractionDigits: 2 });
const formatMoney = (amount: number) => `₹${rupeeFormat.format(amount)}`;
/** Shows every decimal that was typed, so that quantity times price gives the line's amount. */
const priceFormat = new Intl.NumberFormat("en-IN", { minimumFractionDigits: 2, maximumFractionDigits: 20 });

const TEXT_COLOR = "#1c2430";
const MUTED_COLOR = "#5b6675";
const SHADED_COLOR = "#eef2f9";

const caption = (text: string) => ({
  text: text.toUpperCase(),
  fontSize: 7,
  color: MUTED_COLOR,
  characterSpacing: 0.6,
});
/** A list with one line such as "GSTIN: 27…", or an empty list without a value. */
const labelledLine = (label: string, value: string | undefined) => (value ? [`${label}: ${value}`] : []);
const nonEmptyLines = (...lines: (string | undefined)[]) =>
  lines.filter((line) => line !== undefined && line !== "") as string[];

const ADDRESS_FIELDS = ["addressLine1", "addressLine2", "city", "state", "pincode"] as const;
type Address = { readonly [Field in (typeof ADDRESS_FIELDS)[number]]?: string };
const addressLines = (at: Address) => nonEmptyLines(...ADDRESS_FIELDS.map((field) => at[field]));

export async function drawInvoicePdf(
  firm: Firm,
  invoice: Invoice,
): Promise<{ fileName: string; base64Data: string }> {
  const { documentNumber, issueDate, dueDate, note, lineItems } = invoice;
  const label = invoice.documentType === "proforma" ? "Proforma" : "Invoice";
  const { seller, client, account, logo: picture } = partiesOnDocument(firm, invoice);
  const logo = picture && toPrintableImage(firm.files.getOrThrow(picture.id).base64Data);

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
            // The space between the logo and the number fits 26 capital letters.
            maxWordLength: 26,
            margin: [0, 0, 0, 2],
          },
          ...nonEmptyLines(seller.tradeName, ...addressLines(seller)),
          ...labelledLine("Email", seller.businessEmail),
          ...labelledLine("Mobile", seller.mobile),
          ...labelledLine("GSTIN", seller.gstin),
          ...labelledLine("PAN", seller.pan),
        ],
      },
      {
        width: 150,
        alignment: "right",
        stack: [
          caption(`${label} No`),
          { text: documentNumber, bold: true, fontSize: 13, margin: [0, 1, 0, 4] },
          `${label} Date: ${formatDay(issueDate)}`,
          `Due Date: ${formatDay(dueDate)}`,
        ],
      },
    ],
  };
  const parties = { columns: [clientBlock(client, label), bankAccountBlock(account)], columnGap: 24 };

  const bytes = await drawPdf(
    {
      info: { title: `${label} ${documentNumber}` },
      pageMargins: [36, 36, 36, 44],
      defaultStyle: { font: "Sans", fontSize: 8.5, color: TEXT_COLOR, lineHeight: 1.15 },
      content: [
        head,
        { ...parties, margin: [0, 20, 0, 16] },
        lineItemsTable(lineItems),
        {
          text: [{ text: "Total in Words: ", color: MUTED_COLOR }, totalInWords(invoice.totalPayable)],
          margin: [0, 10, 0, 14],
        },
        { columns: [SIGNATORY_BLOCK, paymentSummaryTable(invoice)], columnGap: 24, unbreakable: true },
        ...(note ? [{ text: [{ text: "Note: ", bold: true }, note], margin: [0, 14, 0, 0] }] : []),
      ],
    },
    { queue: "invoices", requesterId: firm.requesterId },
  );
  return { fileName: `${documentNumber}.pdf`, base64Data: bytes.toString("base64") };
}

function clientBlock(client: InvoiceParties["client"], label: string): PdfContent {
  const placeOfSupply = getPlaceOfSupply(client);
  return {
    stack: [
      caption(`${label} To`),
      { text: client.businessName, bold: true, fontSize: 10, margin: [0, 2, 0, 1] },
      ...addressLines(client),
      ...labelledLine("GSTIN", client.gstin),
      ...labelledLine("Place of Supply", placeOfSupply?.place),
      ...labelledLine("State Code", placeOfSupply?.stateCode),
    ],
  };
}

function bankAccountBlock(account: InvoiceParties["account"]): PdfContent {
  if (!account) return { stack: [caption("Bank Details"), "No bank account selected."] };
  return {
    stack: [
      caption("Bank Details"),
      { text: account.bankName, bold: true, fontSize: 10, margin: [0, 2, 0, 1] },
      ...labelledLine("Account Name", account.accountName),
      ...labelledLine("Account Number", account.accountNumber),
      ...labelledLine("IFSC", account.ifsc),
      ...labelledLine("Bank Branch", account.branch),
      ...labelledLine("Account Type", account.accountType),
      "Currency Code: INR",
    ],
  };
}

const COLUMN_HEADINGS = ["Description", "HSN/SAC", "Qty", "Price", "Amount", "SGST", "CGST", "Total"];
const FIRST_NUMERIC_COLUMN = COLUMN_HEADINGS.indexOf("Qty");

/** The longest word that fits in the description column, in letters. Longer words break. */
const MAX_WORD_LENGTH = 14;

/** The width in points that a table row has for text, without margins and gaps. */
const ROW_TEXT_WIDTH = 450;
/** The width of a digit, as a fraction of the font size. */
const DIGIT_WIDTH = 0.58;

/** Returns 8 points, or less if long amounts would make the table wider than the page. */
function tableFontSize(rows: readonly (readonly string[])[]): number {
  const columnLengths = COLUMN_HEADINGS.map(({ length }, column) =>
    column === 0
      ? MAX_WORD_LENGTH
      : Math.max(length, ...rows.flatMap((row) => row[column].split("\n").map((line) => line.length))),
  );
  const letters = columnLengths.reduce((sum, length) => sum + length);
  return Math.min(8, ROW_TEXT_WIDTH / (letters * DIGIT_WIDTH));
}

function lineItemsTable(lines: readonly InvoiceLineItem[]): PdfContent {
  const rows = lines.map((line) => {
    const { description, hsnSac, quantity, price, amount, total, taxRatePercent = 0 } = line;
    const half = taxRatePercent
      ? `${formatMoney(halfTax(roundToPaise(total - amount)))}\n(${taxRatePercent / 2}%)`
      : "—";
    return [
      description,
      hsnSac || "—",
      String(quantity),
      `₹${priceFormat.format(price)}`,
      formatMoney(amount),
      half,
      half,
      formatMoney(total),
    ];
  });
  const cells = (texts: string[], style = {}) =>
    texts.map((text, index) => ({
      text,
      alignment: index < FIRST_NUMERIC_COLUMN ? "left" : "right",
      ...(index === 0 && { maxWordLength: MAX_WORD_LENGTH }),
      ...style,
    }));
  return {
    fontSize: tableFontSize(rows),
    layout: "lines",
    table: {
      headerRows: 1,
      dontBreakRows: true,
      widths: ["*", "auto", "auto", "auto", "auto", "auto", "auto", "auto"],
      body: [
        cells(COLUMN_HEADINGS, { bold: true, color: MUTED_COLOR, fillColor: SHADED_COLOR, noWrap: true }),
        ...rows.map((row) => cells(row)),
      ],
    },
  };
}

const SIGNATORY_BLOCK: PdfContent = {
  stack: [
    caption("Authorized Signatory"),
    { text: "This is an electronically generated document, no signature is required.", margin: [0, 2, 0, 0] },
  ],
};

function paymentSummaryTable({
  lineItems,
  subTotal,
  taxTotal,
  totalPayable,
  amountPaid,
  balance,
}: Invoice): PdfContent {
  const halfRate = halfTaxRate(lineItems);
  const half = (tax: string) => [halfRate ? `${tax} (${halfRate}%)` : tax, formatMoney(halfTax(taxTotal))];
  const rows = [
    ["Sub Total", formatMoney(subTotal)],
    ...(taxTotal > 0 ? [half("SGST"), half("CGST")] : [["Tax Total", formatMoney(0)]]),
    ["Total", formatMoney(totalPayable)],
    ["Payment Made", `(-) ${formatMoney(amountPaid)}`],
    ["Balance", formatMoney(balance)],
  ];
  const boldRows = new Set(["Total", "Balance"]);
  return {
    layout: "noBorders",
    table: {
      widths: ["*", "auto"],
      body: rows.map(([name, amount]) => {
        const style = { bold: boldRows.has(name), fillColor: name === "Balance" ? SHADED_COLOR : undefined };
        return [
          { text: name, ...style },
          { text: amount, alignment: "right", ...style },
        ];
      }),
    },
  };
}
