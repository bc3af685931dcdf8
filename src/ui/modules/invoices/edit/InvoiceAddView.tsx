import { type ReactNode, useState } from "react";
import type { BankAccount } from "@/contract/bankAccounts";
import type { InvoiceDocumentType } from "@/contract/constants/invoices";
import type { Invoice } from "@/contract/invoices";
import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";
import { documentTotals } from "@/rules/invoices/money";
import { useBankAccounts } from "@/ui/data/bankAccounts";
import { useCreateInvoice, useInvoice, useUpdateInvoice } from "@/ui/data/invoices";
import { Badge } from "@/ui/kit/Badge";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { formatAmount } from "@/ui/kit/numbers";
import { useToday } from "@/ui/kit/useToday";
import { BankAccountSelect } from "@/ui/modules/invoices/BankAccountSelect";
import { DOCUMENT_LABEL } from "@/ui/modules/invoices/documentLabels";
import { useGoBackFromDocument } from "@/ui/modules/invoices/useGoBackFromDocument";
import { useBack } from "@/ui/navigation/useBack";
import type { ViewDescriptor } from "@/ui/navigation/views";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { DateField, RecordField, TextareaField } from "@/ui/records/RecordFields";
import { SaveFooter } from "@/ui/records/SaveFooter";
import { usePageForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { BankAccountDetails } from "./BankAccountDetails";
import { InvoiceLines } from "./InvoiceLines";
import {
  areLinesComplete,
  type EditorLine,
  emptyLine,
  invoiceFields,
  invoiceFormFields,
  toInvoiceFormFields,
} from "./invoiceForm";
import { PartiesCard } from "./PartiesCard";

type InvoiceAddProps = Omit<Extract<ViewDescriptor, { kind: "invoiceAdd" }>, "kind">;

/** The page to create a proforma or tax invoice, or to edit the one with the id `editingId`. */
export function InvoiceAddView({ documentType = "invoice", editingId, ...newInvoiceProps }: InvoiceAddProps) {
  const query = useInvoice(editingId);
  if (!editingId) return <InvoiceForm documentType={documentType} {...newInvoiceProps} />;
  return (
    <LoadedRecord query={query} noun={DOCUMENT_LABEL[documentType].toLowerCase()}>
      {(invoice) => <InvoiceForm documentType={invoice.documentType} invoice={invoice} />}
    </LoadedRecord>
  );
}

interface InvoiceFormProps extends Omit<InvoiceAddProps, "editingId"> {
  documentType: InvoiceDocumentType;
  invoice?: Invoice;
}

function InvoiceForm({ documentType, invoice, initialClientId, initialTaskId }: InvoiceFormProps) {
  const label = DOCUMENT_LABEL[documentType];
  const noun = label.toLowerCase();
  const today = useToday();
  const [firstLine] = useState(() => emptyLine({ taskId: initialTaskId }));
  const form = usePageForm(invoiceFormFields, invoice && toInvoiceFormFields(invoice), {
    clientId: initialClientId,
    issueDate: today,
    dueDate: today,
    lineItems: [firstLine],
  });
  const { before, values, set } = form;
  const { billingOrgId, clientId, issueDate, dueDate, lineItems } = values;
  const { bankAccount, loadBankAccount } = useSelectedBankAccount(values, !invoice);

  const { goBack, label: backLabel, targetTabId } = useBack();
  const goBackFromDocument = useGoBackFromDocument(documentType);

  const createInvoice = useCreateInvoice().mutateAsync;
  const updateInvoice = useUpdateInvoice().mutateAsync;
  async function saveInvoice(): Promise<Invoice> {
    if (!invoice) {
      const fields = { ...form.filledValues(invoiceFields), bankAccountId: (await loadBankAccount())?.id };
      return createInvoice({ documentType, ...fields });
    }
    return form.update(({ madeOf, ...changes }, { before: { status } }) => {
      if (values.status === "draft" && status !== "draft") {
        throw new Error(
          `${invoice.documentNumber} isn't a draft any more, because it was sent or paid. Save again to change it anyway.`,
        );
      }
      return updateInvoice({ id: invoice.id, ...changes, madeOf: { ...madeOf, status } });
    }, toInvoiceFormFields);
  }
  const { save, isSaving } = useSaving(saveInvoice, {
    // The invoice list first shows the current financial year, so it may not contain the saved invoice. This is common
    // in April, when users still date invoices in March.
    successMessage: (savedInvoice) => {
      const year = financialYearOf(savedInvoice.issueDate);
      if (targetTabId !== "invoices" || year === financialYearOf(today)) return false;
      return { title: `${savedInvoice.documentNumber} saved`, body: `It is listed in ${fyLabel(year)}.` };
    },
    errorTitle: `Could not save ${noun}`,
    form,
    close: goBackFromDocument,
  });

  return (
    <>
      <DetailHeader
        chips={<Badge variant={documentType === "invoice" ? "blue" : "purple"}>{label}</Badge>}
        title={`${invoice ? "Edit" : "Add"} ${label}`}
        subtitle="Pick who it's from and to, add the services, then save."
        onBack={goBackFromForm}
        backLabel={backLabel}
      />
      {/* In a narrow window, all cards are in one column that scrolls. */}
      <div className="grid min-h-0 flex-1 grid-cols-[minmax(0,1fr)_336px] max-[1279px]:flex max-[1279px]:flex-col max-[1279px]:gap-3 max-[1279px]:overflow-y-auto max-[1279px]:pt-3 max-[1279px]:pr-1.5 max-[1279px]:pb-4 max-[1279px]:pl-4 max-[1279px]:[scrollbar-gutter:stable]">
        <div className="flex min-h-0 flex-col gap-4 overflow-y-auto py-4 pr-2.5 pl-5 [scrollbar-gutter:stable] max-[1279px]:contents">
          <PartiesCard
            label={label}
            invoice={invoice}
            billingOrgId={billingOrgId}
            // Each bank account belongs to one billing organisation. If the user selects the original organisation again,
            // its account is selected again, too.
            onBillingOrgChange={(id) =>
              id !== billingOrgId &&
              set({
                billingOrgId: id,
                bankAccountId: id === before.billingOrgId ? before.bankAccountId : null,
              })
            }
            clientId={clientId}
            onClientChange={(id) => set({ clientId: id })}
          />
          <InvoiceLines
            lines={lineItems}
            today={today}
            onChange={(updateLines) => set((current) => ({ lineItems: updateLines(current.lineItems) }))}
            fieldError={form.fieldError as (name: string) => string | undefined}
          />
        </div>
        <div className="overflow-y-auto border-faint border-l bg-card max-[1279px]:contents">
          <FieldsCard title={`${label} Details`}>
            <FormField label={`${label} No`} className="col-span-2">
              <Input disabled mono={!!invoice} value={invoice?.documentNumber ?? "Auto-generated on save"} />
            </FormField>
            <DateField form={form} name="issueDate" label={`${label} Date`} required />
            <DateField form={form} name="dueDate" label="Due Date" required />
          </FieldsCard>
          <FieldsCard title="Bank Account & Note">
            <div className="col-span-2 min-w-0">
              <RecordField form={form} name="bankAccountId" label="Bank Account">
                {({ onChange }) => (
                  <BankAccountSelect
                    billingOrgId={billingOrgId}
                    value={bankAccount?.id}
                    onChange={onChange}
                    disabled={!billingOrgId}
                    isOnPage
                  />
                )}
              </RecordField>
              {bankAccount && <BankAccountDetails account={bankAccount} />}
            </div>
            <TextareaField
              form={form}
              name="note"
              label="Note"
              className="col-span-2"
              rows={2}
              maxLength={2000}
            />
          </FieldsCard>
        </div>
      </div>
      <SaveFooter
        onSave={save}
        isSaving={isSaving}
        canSave={!!(billingOrgId && clientId && issueDate && dueDate) && areLinesComplete(lineItems)}
        onCancel={goBack}
      >
        <Totals lines={lineItems} />
      </SaveFooter>
    </>
  );
}

/** The bank account to which the client should pay. A new document defaults to the organisation's primary account. */
function useSelectedBankAccount(
  { billingOrgId, bankAccountId }: { billingOrgId: string; bankAccountId: string | null },
  isNew: boolean,
) {
  const { data, refetch } = useBankAccounts(billingOrgId || undefined);
  function findSelectedAccount(accounts: readonly BankAccount[] = []) {
    const selectedAccount = accounts.find(({ id }) => id === bankAccountId);
    // `bankAccountId` is null until the user selects an option, and empty if they select "None".
    if (selectedAccount || !isNew || bankAccountId === "") return selectedAccount;
    return accounts.find(({ isPrimary }) => isPrimary) ?? accounts[0];
  }
  return {
    bankAccount: billingOrgId ? findSelectedAccount(data) : undefined,
    /** Waits until the accounts are loaded. Otherwise a new document could be saved without its default account. */
    loadBankAccount: async () => findSelectedAccount(data ?? (await refetch({ throwOnError: true })).data),
  };
}

const FieldsCard = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid grid-cols-2 content-start gap-3 border-faint px-5 py-4 first:pt-8.25 not-first:border-t max-[1279px]:shrink-0 max-[1279px]:grid-cols-4 max-[1279px]:rounded-card max-[1279px]:border max-[1279px]:bg-card max-[1279px]:px-4 max-[1279px]:pt-4! max-[1279px]:shadow-card">
    <h2 className="col-span-full font-bold text-heading text-primary">{title}</h2>
    {children}
  </section>
);

function Totals({ lines }: { lines: readonly EditorLine[] }) {
  const { subTotal, taxTotal, totalPayable } = documentTotals(lines);
  return (
    <dl className="-my-3 -mr-5 flex min-w-0 items-center whitespace-nowrap gap-8 self-stretch max-[1279px]:grid max-[1279px]:grid-cols-[auto_auto] max-[1279px]:content-center max-[1279px]:gap-x-5 max-[1279px]:gap-y-0 narrow:-mr-4 short:-my-2">
      <Total label="Sub Total" amount={subTotal} />
      <Total label="Total Tax (GST)" amount={taxTotal} />
      <div className="flex w-84 shrink-0 items-center justify-between gap-3 self-stretch bg-brand-tint px-5 max-[1279px]:col-start-2 max-[1279px]:row-span-2 max-[1279px]:row-start-1 max-[1279px]:w-auto">
        <dt className="font-semibold text-primary">Total Payable</dt>
        <dd className="font-mono font-semibold text-[22px] text-primary tracking-[-0.02em]">
          {formatAmount(totalPayable)}
        </dd>
      </div>
    </dl>
  );
}

const Total = ({ label, amount }: { label: string; amount: number }) => (
  <div className="flex items-center gap-2.5 max-[1279px]:justify-between">
    <dt className="text-subtle">{label}</dt>
    <dd className="font-medium font-mono text-heading text-primary">{formatAmount(amount)}</dd>
  </div>
);
