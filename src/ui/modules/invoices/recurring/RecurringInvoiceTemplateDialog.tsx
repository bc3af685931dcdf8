import { useState } from "react";
import { recurringInvoiceFrequencies } from "@/contract/choices/recurringInvoiceTemplates";
import type { RecurringInvoiceTemplate } from "@/contract/recurringInvoiceTemplates";
import { useBillingOrgs } from "@/ui/data/billingOrgs";
import { useClients } from "@/ui/data/clients";
import {
  useCreateRecurringInvoiceTemplate,
  useUpdateRecurringInvoiceTemplate,
} from "@/ui/data/recurringInvoiceTemplates";
import { localTodayIso } from "@/ui/kit/dates";
import { Select } from "@/ui/kit/Select";
import { BankAccountSelect } from "@/ui/modules/invoices/receipts/BankAccountSelect";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { CheckboxField, DateField, RecordField, SelectField, TextareaField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { FREQUENCY_LABEL } from "./frequencies";
import { NEW_LINE, TemplateLines } from "./TemplateLines";

const templateFields = fieldsFor<"recurringInvoiceTemplates.create" | "recurringInvoiceTemplates.update">()({
  billingOrgId: "",
  clientId: "",
  frequency: "monthly",
  nextRunDate: "",
  bankAccountId: null,
  active: true,
  lineItemsTemplate: [],
  note: "",
});

interface RecurringInvoiceTemplateDialogProps {
  /** The template to edit. Without it the dialog adds one. */
  editing?: RecurringInvoiceTemplate;
  onClose: () => void;
}

export function RecurringInvoiceTemplateDialog({ editing, onClose }: RecurringInvoiceTemplateDialogProps) {
  const [blank] = useState(() => ({ nextRunDate: localTodayIso(), lineItemsTemplate: [NEW_LINE] }));
  const form = useRecordForm(templateFields, editing ?? blank);
  const { billingOrgId, clientId, nextRunDate, lineItemsTemplate: lines } = form.values;
  const billingOrgs = useBillingOrgs();
  const clients = useClients();
  const create = useCreateRecurringInvoiceTemplate();
  const update = useUpdateRecurringInvoiceTemplate();
  const { save, isSaving } = useSaving(
    () =>
      editing
        ? update.mutateAsync({ id: editing.id, ...form.changes() })
        : create.mutateAsync(form.filledIn()),
    { failed: "Could not save recurring invoice template", form, close: onClose },
  );
  const areLinesReady =
    lines.length > 0 &&
    lines.every(({ description, quantity }) => description.trim() && Number(quantity) > 0);

  return (
    <EditDialog
      title={editing ? "Edit Recurring Invoice Template" : "Add Recurring Invoice Template"}
      width={860}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={!!billingOrgId && !!clientId && !!nextRunDate && areLinesReady}
      saveLabel="Save Template"
      onClose={onClose}
    >
      <FieldGrid>
        <RecordField form={form} name="billingOrgId" label="Billing Organization" required>
          {({ value }) => (
            <Select
              placeholder="Select billing organization"
              options={(billingOrgs.data ?? []).map(({ id, legalName }) => ({ value: id, label: legalName }))}
              value={value}
              // Its invoices don't ask for money on another's account.
              onValueChange={(id) => id !== value && form.set({ billingOrgId: id, bankAccountId: null })}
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
        <SelectField
          form={form}
          name="frequency"
          label="Frequency"
          required
          options={recurringInvoiceFrequencies.map((value) => ({ value, label: FREQUENCY_LABEL[value] }))}
        />
        <DateField form={form} name="nextRunDate" label="Next Run Date" required />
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
        <CheckboxField form={form} name="active" label="Active" className="mt-5" />
      </FieldGrid>
      <TemplateLines
        lines={lines}
        onChange={(lineItemsTemplate) => form.set({ lineItemsTemplate })}
        refusalOf={form.refusalOf}
      />
      <TextareaField form={form} name="note" label="Note" rows={2} maxLength={2000} />
    </EditDialog>
  );
}
