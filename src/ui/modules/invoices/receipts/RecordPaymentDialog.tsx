import { paymentMethods } from "@/contract/constants/payments";
import type { Invoice } from "@/contract/invoices";
import type { PendingInvoiceForPayment } from "@/contract/payments";
import { roundToPaise } from "@/contract/rupees";
import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";
import { sumRupees } from "@/rules/invoices/money";
import { usePendingInvoicesForPayment, useRecordPayment } from "@/ui/data/payments";
import { cn } from "@/ui/kit/cn";
import { AmountInput } from "@/ui/kit/fields/AmountInput";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { formatAmount } from "@/ui/kit/numbers";
import { useToday } from "@/ui/kit/useToday";
import { BankAccountField, PartyFields } from "@/ui/modules/invoices/PartyFields";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor, localField } from "@/ui/records/fieldsFor";
import { QueryState } from "@/ui/records/QueryState";
import { AmountField, DateField, SelectField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useRowsWithRemoved } from "@/ui/records/useRowsWithRemoved";
import { useSaving } from "@/ui/records/useSaving";

const paymentFields = {
  ...fieldsFor<"payments.record">()({
    billingOrgId: "",
    clientId: "",
    amount: 0,
    method: "Bank Transfer",
    bankAccountId: "",
    paymentDate: "",
    referenceNumber: "",
    notes: "",
  }),
  /** The amounts that the user has typed for the unpaid invoices, by invoice id. */
  allocations: localField<Readonly<Record<string, number>>>({}),
};

interface RecordPaymentDialogProps {
  /** If given, the invoice's client and billing organisation are already selected. */
  invoice?: Invoice;
  onClose: () => void;
}

/** Records a payment from a client. The user can allocate it to the client's unpaid invoices. */
export function RecordPaymentDialog({ invoice, onClose }: RecordPaymentDialogProps) {
  const today = useToday();
  const form = useRecordForm(paymentFields, {
    clientId: invoice?.clientId,
    billingOrgId: invoice?.billingOrgId,
    paymentDate: today,
  });
  const { billingOrgId, clientId, amount, paymentDate, allocations: typedAmounts } = form.values;
  const pendingInvoices = usePendingInvoicesForPayment(clientId, billingOrgId || undefined);

  const { rows, isRemoved } = useRowsWithRemoved(`${clientId} ${billingOrgId}`, pendingInvoices);
  // Leaves out amounts that were typed before the user selected another client or billing organisation.
  const allocations = Object.entries(typedAmounts).flatMap(([invoiceId, amountApplied]) =>
    amountApplied && rows.some(({ id }) => id === invoiceId) ? { invoiceId, amountApplied } : [],
  );
  const unallocated = roundToPaise(amount - sumRupees(allocations.map(({ amountApplied }) => amountApplied)));

  const recordPayment = useRecordPayment().mutateAsync;
  const { save, isSaving } = useSaving(() => recordPayment({ ...form.filledValues(), allocations }), {
    successMessage: (receipt) => {
      const advance = receipt.unallocatedAmount;
      const year = financialYearOf(receipt.paymentDate);
      // The receipt list first shows the current financial year, so it may not contain the new receipt. This is common in
      // April, when users record payments from March.
      const isInOtherYear = year !== financialYearOf(today);
      const body = [
        // Users who forget the allocation might think that the invoice is paid.
        advance > 0 &&
          `${formatAmount(advance)} is an advance. When the next invoice is issued, the advance pays the invoices that are due first.`,
        isInOtherYear && `${receipt.documentNumber} is listed in ${fyLabel(year)}.`,
      ];
      return { title: "Payment recorded", body: body.filter(Boolean).join(" ") || undefined };
    },
    errorTitle: "Could not record payment",
    form,
    close: onClose,
  });

  return (
    <EditDialog
      title="Record Payment"
      width={640}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={
        !!billingOrgId &&
        !!clientId &&
        amount > 0 &&
        !!paymentDate &&
        unallocated >= 0 &&
        !pendingInvoices.isLoading
      }
      saveLabel="Save Payment"
      onClose={onClose}
    >
      <FieldGrid>
        <PartyFields form={form} invoice={invoice} />
        <AmountField
          form={form}
          name="amount"
          label="Amount"
          required
          // For an invoice, the fields before this one are already filled.
          autoFocus={!!invoice}
        />
        <SelectField
          form={form}
          name="method"
          label="Method"
          required
          options={optionsFromNames(paymentMethods)}
        />
        <DateField form={form} name="paymentDate" label="Payment Date" required />
        <BankAccountField form={form} />
        <TextField form={form} name="referenceNumber" label="Reference Number" maxLength={100} />
        <TextField form={form} name="notes" label="Notes" maxLength={2000} />
      </FieldGrid>
      {clientId && (
        <section className="mt-4">
          <h3 className="mb-2 rounded-control bg-header px-3 py-1 font-semibold text-secondary text-small">
            Payment Allocation
          </h3>
          {rows.length > 0 ? (
            <ul className="grid gap-2">
              {rows.map((invoice) => (
                <PendingInvoiceRow
                  key={invoice.id}
                  invoice={invoice}
                  // While this payment is being saved, the invoice may be removed because it is now paid.
                  isUnavailable={isRemoved(invoice) && !isSaving}
                  value={typedAmounts[invoice.id]}
                  onChange={(newAmount) =>
                    form.set(({ allocations }) => ({
                      allocations: { ...allocations, [invoice.id]: newAmount },
                    }))
                  }
                />
              ))}
            </ul>
          ) : (
            <QueryState query={pendingInvoices} noun="pending invoices">
              <p className="px-3 py-2 text-faint">No pending invoices for this client.</p>
            </QueryState>
          )}
          {form.fieldError("allocations") && (
            <p role="alert" className="mt-2 text-danger text-small">
              {form.fieldError("allocations")}
            </p>
          )}
          <p
            className={cn(
              "mt-3 flex justify-between border-faint border-t pt-2 font-semibold",
              unallocated < 0 ? "text-danger" : "text-primary",
            )}
          >
            Advance / Unallocated
            <span className="font-mono">{formatAmount(unallocated)}</span>
          </p>
        </section>
      )}
    </EditDialog>
  );
}

interface PendingInvoiceRowProps {
  invoice: PendingInvoiceForPayment;
  /** Whether the invoice was paid or deleted while the dialog was open. */
  isUnavailable: boolean;
  value: number | undefined;
  onChange: (amountApplied: number) => void;
}

const PendingInvoiceRow = ({ invoice, isUnavailable, value, onChange }: PendingInvoiceRowProps) => {
  const { documentNumber, amountDue, totalPayable } = invoice;
  return (
    <li className="flex items-center gap-4 px-3">
      <div className="min-w-0 flex-1">
        <p className="truncate font-mono text-primary">{documentNumber}</p>
        {isUnavailable ? (
          <p role="alert" className="text-danger text-small">
            Nothing is due for this invoice any more.
          </p>
        ) : (
          <p className="text-small text-subtle">
            Due {formatAmount(amountDue)} of {formatAmount(totalPayable)}
          </p>
        )}
      </div>
      <div className="w-40">
        <AmountInput aria-label={`Amount for ${documentNumber}`} value={value} onValueChange={onChange} />
      </div>
    </li>
  );
};
