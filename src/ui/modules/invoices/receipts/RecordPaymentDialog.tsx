import { useState } from "react";
import { paymentMethods } from "@/contract/choices/payments";
import type { PendingInvoiceForPayment } from "@/contract/payments";
import { useBillingOrgs } from "@/ui/data/billingOrgs";
import { useClients } from "@/ui/data/clients";
import { usePendingInvoicesForPayment, useRecordPayment } from "@/ui/data/payments";
import { AmountInput } from "@/ui/kit/AmountInput";
import { cn } from "@/ui/kit/cn";
import { localTodayIso } from "@/ui/kit/dates";
import { formatAmount } from "@/ui/kit/numbers";
import { Select } from "@/ui/kit/Select";
import { namedOptions } from "@/ui/kit/selectOptions";
import { sumOf, toPaisa } from "@/ui/modules/invoices/rules/money";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor, notSent } from "@/ui/records/fieldsFor";
import { QueryState } from "@/ui/records/QueryState";
import { AmountField, DateField, RecordField, SelectField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { BankAccountSelect } from "./BankAccountSelect";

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
  /** What was typed against invoices, by their ids. */
  allocations: notSent<Readonly<Record<string, number>>>({}),
};

interface RecordPaymentDialogProps {
  initialClientId?: string;
  initialBillingOrgId?: string;
  onClose: () => void;
}

/** Takes in money from a client, and spreads it over what he owes. It is open while it exists. */
export function RecordPaymentDialog({
  initialClientId,
  initialBillingOrgId,
  onClose,
}: RecordPaymentDialogProps) {
  const [start] = useState(() => ({
    clientId: initialClientId,
    billingOrgId: initialBillingOrgId,
    paymentDate: localTodayIso(),
  }));
  const form = useRecordForm(paymentFields, start);
  const { billingOrgId, clientId, amount, paymentDate, allocations: typed } = form.values;
  const billingOrgs = useBillingOrgs();
  const clients = useClients();
  const pending = usePendingInvoicesForPayment(clientId, billingOrgId || undefined);

  // What was typed against an invoice that isn't offered any more settles nothing.
  const allocations = (pending.data ?? []).flatMap(({ id }) =>
    typed[id] > 0 ? { invoiceId: id, amountApplied: typed[id] } : [],
  );
  const unallocated = toPaisa(amount - sumOf(allocations.map(({ amountApplied }) => amountApplied)));

  const record = useRecordPayment().mutateAsync;
  const { save, isSaving } = useSaving(() => record({ ...form.filledIn(), allocations }), {
    done: "Payment recorded",
    failed: "Could not record payment",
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
        !!billingOrgId && !!clientId && amount > 0 && !!paymentDate && unallocated >= 0 && !pending.isLoading
      }
      saveLabel="Save Payment"
      onClose={onClose}
    >
      <FieldGrid>
        <RecordField form={form} name="billingOrgId" label="Billing Organization" required>
          {({ value }) => (
            <Select
              placeholder="Select billing organization"
              options={(billingOrgs.data ?? []).map(({ id, legalName }) => ({ value: id, label: legalName }))}
              value={value}
              // Its money doesn't go into another's account.
              onValueChange={(id) => id !== value && form.set({ billingOrgId: id, bankAccountId: "" })}
            />
          )}
        </RecordField>
        <SelectField
          form={form}
          name="clientId"
          label="Client"
          required
          isSearchable
          placeholder="Search client..."
          options={(clients.data ?? []).map(({ id, businessName, clientCode }) => ({
            value: id,
            label: [businessName, clientCode].filter(Boolean).join(" · "),
          }))}
        />
        <AmountField form={form} name="amount" label="Amount" required />
        <SelectField
          form={form}
          name="method"
          label="Method"
          required
          options={namedOptions(paymentMethods)}
        />
        <DateField form={form} name="paymentDate" label="Payment Date" required />
        <RecordField form={form} name="bankAccountId" label="Bank Account">
          {({ value, onChange }) => (
            <BankAccountSelect
              billingOrgId={billingOrgId}
              value={value}
              onChange={onChange}
              disabled={!billingOrgId}
            />
          )}
        </RecordField>
        <TextField form={form} name="referenceNumber" label="Reference Number" maxLength={100} />
        <TextField form={form} name="notes" label="Notes" maxLength={2000} />
      </FieldGrid>
      {clientId && (
        <section className="mt-4">
          <h3 className="mb-2 rounded-control bg-header px-3 py-1 font-semibold text-secondary text-small">
            Payment Allocation
          </h3>
          {pending.data?.length ? (
            <ul className="grid gap-2">
              {pending.data.map((invoice) => (
                <PendingInvoice
                  key={invoice.id}
                  invoice={invoice}
                  value={typed[invoice.id]}
                  onChange={(applied) =>
                    form.set(({ allocations }) => ({
                      allocations: { ...allocations, [invoice.id]: applied },
                    }))
                  }
                />
              ))}
            </ul>
          ) : (
            <QueryState query={pending} what="pending invoices">
              <p className="px-3 py-2 text-faint">No pending invoices for this client.</p>
            </QueryState>
          )}
          {form.refusalOf("allocations") && (
            <p role="alert" className="mt-2 text-danger text-small">
              {form.refusalOf("allocations")}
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

interface PendingInvoiceProps {
  invoice: PendingInvoiceForPayment;
  value: number | undefined;
  onChange: (applied: number) => void;
}

const PendingInvoice = ({ invoice, value, onChange }: PendingInvoiceProps) => {
  const { documentNumber, amountDue, totalPayable } = invoice;
  return (
    <li className="flex items-center gap-4 px-3">
      <div className="min-w-0 flex-1">
        <p className="truncate font-mono text-primary">{documentNumber}</p>
        <p className="text-small text-subtle">
          Due {formatAmount(amountDue)} of {formatAmount(totalPayable)}
        </p>
      </div>
      <div className="w-40">
        <AmountInput aria-label={`Amount for ${documentNumber}`} value={value} onValueChange={onChange} />
      </div>
    </li>
  );
};
