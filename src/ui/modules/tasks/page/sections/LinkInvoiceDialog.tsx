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
import { useRowsWithRemoved } from "@/ui/records/useRowsWithRemoved";
import { useSaving } from "@/ui/records/useSaving";

const linkFields = {
  invoiceId: localField(""),
  description: localField(""),
  amount: localField<number | null>(null),
};

/** Adds a line for the task to one of the client's draft invoices. */
export function LinkInvoiceDialog({ task, ...dialog }: EntryDialogProps & { task: Task }) {
  const draftsQuery = useInvoices({ clientId: task.clientId, status: "draft" });
  const servicesQuery = useServices();
  const service = servicesQuery.data?.find(({ id }) => id === task.serviceId);
  // A line without a tax rate would be billed without tax. So the rate must be known before saving.
  const isTaxRateKnown = !task.serviceId || servicesQuery.data !== undefined;
  const [initialValues] = useState(() => ({ description: task.serviceName ?? task.name }));
  const form = useRecordForm(linkFields, initialValues);
  const { invoiceId, description, amount } = form.values;

  const addLine = useAddInvoiceLine().mutateAsync;
  const { save, isSaving } = useSaving(
    () =>
      addLine({
        invoiceId,
        line: {
          // Undefined if the service was deleted. The server refuses lines with a deleted service.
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

  const { rows, isRemoved } = useRowsWithRemoved("drafts", draftsQuery);
  const selectableDrafts = rows.filter((draft) => !isRemoved(draft) || draft.id === invoiceId);
  const hasNoDrafts = draftsQuery.data && selectableDrafts.length === 0;
  return (
    <EditDialog
      {...dialog}
      title="Link Existing Invoice"
      subtitle={`Add a line item for this task to a draft invoice for ${task.businessName ?? "this client"}`}
      width={480}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={invoiceId !== "" && description.trim() !== "" && (amount ?? 0) > 0 && isTaxRateKnown}
      saveLabel="Link"
      savingLabel="Linking…"
    >
      {draftsQuery.isLoadingError && (
        <QueryErrorState noun="draft invoices" error={draftsQuery.error} onRetry={draftsQuery.refetch} />
      )}
      {!isTaxRateKnown && <QueryState query={servicesQuery} noun="the tax rate of the service" />}
      <div className="grid gap-3">
        <SelectField
          form={form}
          name="invoiceId"
          label="Draft Invoice"
          required
          placeholder={hasNoDrafts ? "No draft invoices for this client" : "Select invoice"}
          disabled={selectableDrafts.length === 0}
          options={selectableDrafts.map(({ id, documentNumber }) => ({ value: id, label: documentNumber }))}
        />
        <TextField form={form} name="description" label="Line Item Description" required maxLength={500} />
        <AmountField form={form} name="amount" label="Amount" required placeholder="Enter amount" />
      </div>
    </EditDialog>
  );
}
