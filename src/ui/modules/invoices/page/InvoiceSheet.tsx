import { type ReactNode, useMemo } from "react";
import type { Invoice, InvoiceDetail, InvoiceLineItem, InvoiceParties } from "@/contract/invoices";
import { roundToPaise } from "@/contract/rupees";
import { halfTax, halfTaxRate, totalInWords } from "@/rules/invoices/money";
import { getPlaceOfSupply } from "@/rules/invoices/placeOfSupply";
import { Avatar } from "@/ui/kit/Avatar";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly } from "@/ui/kit/dates";
import { formatAmount, formatNumber } from "@/ui/kit/numbers";
import { initialsOf } from "@/ui/kit/text";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documentLabels";
import { InvoiceStatusBadge } from "@/ui/modules/invoices/InvoiceStatusBadge";

interface InvoiceSheetProps {
  invoice: InvoiceDetail;
  /** Shown below the status. */
  children?: ReactNode;
}

/** The document as it is printed. */
export function InvoiceSheet({ invoice, children }: InvoiceSheetProps) {
  const { documentNumber, issueDate, dueDate, status, lineItems, totalPayable, note } = invoice;
  const { seller, client, account } = invoice.parties;
  const label = DOCUMENT_LABEL[invoice.documentType];
  const placeOfSupply = getPlaceOfSupply(client);
  return (
    <article
      data-printed
      aria-label={`${label} ${documentNumber}`}
      className="min-w-min shrink-0 rounded-card border border-faint bg-card px-8 py-6 shadow-card narrow:px-6 narrow:py-5"
    >
      <header className="grid grid-cols-[1fr_1fr_auto] gap-8 text-small text-subtle leading-4.5 narrow:gap-5">
        <div className="flex min-w-0 gap-4">
          <Avatar size={56} shape="square" tone="neutral" initials={initialsOf(seller.legalName)} />
          {/* The padding aligns the seller's name with the client's name and the document number. */}
          <div className="wrap-anywhere min-w-0 pt-4">
            <PartyName>{seller.legalName}</PartyName>
            {seller.tradeName && <p>{seller.tradeName}</p>}
            <Address party={seller} />
            <LabeledValue label="Email" value={seller.businessEmail} />
            <LabeledValue label="Mobile" value={seller.mobile} />
            <LabeledValue label="GSTIN" value={seller.gstin} isCode />
            <LabeledValue label="PAN" value={seller.pan} isCode />
          </div>
        </div>
        <div className="wrap-anywhere min-w-0">
          <Caption>{label} To</Caption>
          <PartyName>{client.businessName}</PartyName>
          <Address party={client} />
          <LabeledValue label="GSTIN" value={client.gstin} isCode />
          {placeOfSupply && (
            <p className="flex flex-wrap gap-x-5">
              <span>Place of Supply: {placeOfSupply.place}</span>
              {placeOfSupply.stateCode && <span>State Code: {placeOfSupply.stateCode}</span>}
            </p>
          )}
        </div>
        <div className="text-right">
          <Caption>{label} No</Caption>
          <h1 className="mb-1 font-mono font-semibold text-figure text-primary leading-7 tracking-[-0.04em]">
            {documentNumber}
          </h1>
          <p>
            {label} Date: <b className="font-medium text-primary">{formatDateOnly(issueDate)}</b>
          </p>
          <p className="mb-2">
            Due Date: <b className="font-medium text-primary">{formatDateOnly(dueDate)}</b>
          </p>
          <InvoiceStatusBadge status={status} />
          {children}
        </div>
      </header>
      <LineItemTable lines={lineItems} />
      <p className="border-subtle border-y py-2.5 text-subtle">
        Total in Words: <strong className="font-semibold text-primary">{totalInWords(totalPayable)}</strong>
      </p>
      <div className="mt-5 grid grid-cols-[1fr_1fr_320px] gap-8 narrow:grid-cols-[1fr_160px_260px] narrow:gap-5">
        <section className="min-w-0">
          <Caption>Bank Details</Caption>
          <BankDetails account={account} />
        </section>
        <section>
          <Caption>Authorized Signatory</Caption>
          <p className="mt-2 max-w-65 text-small text-subtle leading-4.5">
            This is an electronically generated document, no signature is required.
          </p>
        </section>
        <section>
          <Caption>Payment Summary</Caption>
          <PaymentSummary invoice={invoice} />
        </section>
      </div>
      {note && (
        <p className="wrap-anywhere mt-4 whitespace-pre-wrap text-subtle">
          <strong className="font-semibold text-primary">Note:</strong> {note}
        </p>
      )}
    </article>
  );
}

const Caption = ({ children }: { children: ReactNode }) => (
  <h2 className="font-semibold text-subtle text-tiny uppercase tracking-[0.06em]">{children}</h2>
);

const PartyName = ({ children }: { children: string }) => (
  <strong className="block font-bold text-heading text-primary">{children}</strong>
);

const Address = ({ party }: { party: InvoiceParties["seller" | "client"] }) => {
  const cityLine = [party.city, party.state, party.pincode].filter(Boolean).join(", ");
  return (
    <>
      {party.addressLine1 && <p>{party.addressLine1}</p>}
      {party.addressLine2 && <p>{party.addressLine2}</p>}
      {cityLine && <p>{cityLine}</p>}
    </>
  );
};

const LabeledValue = ({ label, value, isCode }: { label: string; value?: string | null; isCode?: boolean }) =>
  value && (
    <p>
      {label}: <span className={cn(isCode && "font-mono tracking-[-0.02em]")}>{value}</span>
    </p>
  );

const HEADERS = ["Description", "HSN/SAC", "Qty", "Price", "Amount", "SGST", "CGST", "Total"];
const FIRST_NUMBER_COLUMN = HEADERS.indexOf("Qty");

/**
 * Each line's tax is half SGST (for the state) and half CGST (for the country). Returns one half, such as "₹90 (9%)".
 */
function formatHalfTax({ amount, total, taxRatePercent }: InvoiceLineItem): string {
  return taxRatePercent
    ? `${formatAmount(halfTax(roundToPaise(total - amount)))} (${formatNumber(taxRatePercent / 2)}%)`
    : "—";
}

function LineItemTable({ lines }: { lines: readonly InvoiceLineItem[] }) {
  const rows = useMemo(() => lines.map((line) => ({ ...line, halfTax: formatHalfTax(line) })), [lines]);
  const cellClasses = "h-10 py-2 pl-5 narrow:pl-3 first:pl-0";
  const numberClasses = cn(cellClasses, "text-right font-mono text-small");
  return (
    <table className="mt-6 w-full">
      <thead>
        <tr className="border-subtle border-y text-[11.5px] text-subtle">
          {HEADERS.map((header, index) => (
            <th
              key={header}
              className={cn(
                "h-8 pl-5 font-semibold narrow:pl-3 first:pl-0",
                index < FIRST_NUMBER_COLUMN ? "text-left" : "text-right",
              )}
            >
              {header}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(({ id, description, hsnSac, quantity, price, amount, halfTax, total }) => (
          <tr key={id} className="not-last:border-faintest not-last:border-b">
            <td className={cn(cellClasses, "wrap-anywhere min-w-40 text-primary")}>{description}</td>
            <td className={cn(cellClasses, "font-mono text-small")}>{hsnSac || "—"}</td>
            <td className={numberClasses}>{quantity}</td>
            <td className={numberClasses}>{formatAmount(price, "typed")}</td>
            <td className={numberClasses}>{formatAmount(amount)}</td>
            <td className={numberClasses}>{halfTax}</td>
            <td className={numberClasses}>{halfTax}</td>
            <td className={cn(numberClasses, "font-semibold text-primary")}>{formatAmount(total)}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}

function BankDetails({ account }: { account: InvoiceParties["account"] }) {
  if (!account) return <p className="mt-2 text-small text-subtle">No bank account selected.</p>;
  const { bankName, accountName, accountNumber, ifsc, branch, accountType } = account;
  const details = [
    ["Payment Type", "Bank"],
    ["Bank Account", bankName],
    ["Account Name", accountName],
    ["Account Number", accountNumber, "font-mono"],
    ["IFSC", ifsc, "font-mono"],
    ["Bank Branch", branch],
    ["Account Type", accountType],
    ["Currency Code", "INR"],
  ] as const;
  return (
    <dl className="mt-2 grid grid-cols-[auto_1fr] gap-x-4 text-small leading-5">
      {details.map(
        ([label, value, className]) =>
          value && (
            <div key={label} className="contents">
              <dt className="text-subtle">{label}:</dt>
              <dd className={cn("wrap-anywhere text-primary", className)}>{value}</dd>
            </div>
          ),
      )}
    </dl>
  );
}

function PaymentSummary({ invoice }: { invoice: Invoice }) {
  const { lineItems, subTotal, taxTotal, totalPayable, amountPaid, balance } = invoice;
  const halfRate = halfTaxRate(lineItems);
  const renderHalfTax = (taxName: string) => (
    <SummaryRow
      label={halfRate ? `${taxName} (${formatNumber(halfRate)}%)` : taxName}
      value={halfTax(taxTotal)}
    />
  );
  return (
    <dl className="mt-1 leading-6.5">
      <SummaryRow label="Sub Total" value={subTotal} />
      {taxTotal > 0 ? (
        <>
          {renderHalfTax("SGST")}
          {renderHalfTax("CGST")}
        </>
      ) : (
        <SummaryRow label="Tax Total" value={0} />
      )}
      <SummaryRow
        label="Total"
        value={totalPayable}
        className="mt-1 border-subtle border-t font-semibold text-primary leading-8"
      />
      <div className="flex justify-between">
        <dt>Payment Made</dt>
        <dd className="font-mono text-danger">(-) {formatAmount(amountPaid)}</dd>
      </div>
      <SummaryRow
        label="Balance"
        value={balance}
        className="-mx-3 mt-1 rounded-control bg-brand-tint px-3 font-semibold text-primary leading-11 [&_dd]:text-[20px] [&_dd]:tracking-[-0.02em]"
      />
    </dl>
  );
}

const SummaryRow = ({ label, value, className }: { label: string; value: number; className?: string }) => (
  <div className={cn("flex justify-between", className)}>
    <dt>{label}</dt>
    <dd className="font-mono text-primary">{formatAmount(value)}</dd>
  </div>
);
