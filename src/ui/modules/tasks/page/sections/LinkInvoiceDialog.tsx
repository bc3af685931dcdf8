import { useState } from "react";
import type { Task } from "@/contract/tasks";
import { useAddInvoiceLine, useInvoices } from "@/ui/data/invoices";
import { useServices } from "@/ui/data/services";
import { EditDialog } from "@/ui/records/EditDialog";
import { localField } from "@/ui/records/fieldsFor";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { QueryState } from "@/ui/records/QueryState";
import { AmountField, SelectField, TextField } from "@/ui/records/RecordFields";
import type { EntryDialogProps } from "@/ui/records/useEntryDialog";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { useStableRows } from "@/ui/records/useStableRows";

const linkFields = {
  invoiceId: localField(""),
  description: localField(""),
  amount: localField<number | null>(null),
};

/** Bills the task on a draft that its client has already. */
export function LinkInvoiceDialog({ task, ...dialog }: EntryDialogProps & { task: Task }) {
  const drafts = useInvoices({ clientId: task.clientId, status: "draft" });
  const services = useServices();
  const service = services.data?.find(({ id }) => id === task.serviceId);
  // A line without a rate is billed without tax.
  const isRateKnown = !task.serviceId || services.data !== undefined;
  const [start] = useState(() => ({ description: task.serviceName ?? task.name }));
  const form = useRecordForm(linkFields, start);
  const { invoiceId, description, amount } = form.values;

  const addLine = useAddInvoiceLine().mutateAsync;
  const { save, isSaving } = useSaving(
    () =>
      addLine({
        invoiceId,
        line: {
          // One that was deleted since can't be billed any more.
          serviceId: service?.id,
          taskId: task.id,
          description: description.trim(),
          hsnSac: service?.sacCode || undefined,
          quantity: 1,
          price: amount ?? 0,
          taxRatePercent: service?.taxRatePercent,
        },
      }),
    { successMessage: "Invoice linked", errorTitle: "Could not link invoice", form, close: dialog.onClose },
  );

  const { rows, isRemoved } = useStableRows("drafts", drafts);
  const offered = rows.filter((draft) => !isRemoved(draft) || draft.id === invoiceId);
  const hasNone = drafts.data && offered.length === 0;
  return (
    <EditDialog
      {...dialog}
      title="Link Existing Invoice"
      subtitle={`Add a line item for this task to a draft invoice for ${task.businessName ?? "this client"}`}
      width={480}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={invoiceId !== "" && description.trim() !== "" && (amount ?? 0) > 0 && isRateKnown}
      saveLabel="Link"
      savingLabel="Linking…"
    >
      {drafts.isLoadingError && (
        <QueryErrorState noun="draft invoices" error={drafts.error} onRetry={drafts.refetch} />
      )}
      {!isRateKnown && <QueryState query={services} noun="the tax rate of the service" />}
      <div className="grid gap-3">
        <SelectField
          form={form}
          name="invoiceId"
          label="Draft Invoice"
          required
          placeholder={hasNone ? "No draft invoices for this client" : "Select invoice"}
          disabled={offered.length === 0}
          options={offered.map(({ id, documentNumber }) => ({ value: id, label: documentNumber }))}
        />
        <TextField form={form} name="description" label="Line Item Description" required maxLength={500} />
        <AmountField form={form} name="amount" label="Amount" required placeholder="Enter amount" />
      </div>
    </EditDialog>
  );
}
