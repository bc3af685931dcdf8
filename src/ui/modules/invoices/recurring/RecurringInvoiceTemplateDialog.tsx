import { recurringInvoiceFrequencies } from "@/contract/constants/recurringInvoiceTemplates";
import type { RecurringInvoiceTemplate } from "@/contract/recurringInvoiceTemplates";
import {
  useCreateRecurringInvoiceTemplate,
  useUpdateRecurringInvoiceTemplate,
} from "@/ui/data/recurringInvoiceTemplates";
import { formatDateOnly } from "@/ui/kit/dates";
import { useToday } from "@/ui/kit/useToday";
import { areLinesComplete } from "@/ui/modules/invoices/edit/invoiceForm";
import { BankAccountField, PartyFields } from "@/ui/modules/invoices/PartyFields";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { CheckboxField, DateField, SelectField, TextareaField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { FREQUENCY_LABEL } from "./frequencyLabels";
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
  /** The template to edit. Without it, the dialog adds a new one. */
  editing?: RecurringInvoiceTemplate;
  onClose: () => void;
}

export function RecurringInvoiceTemplateDialog({ editing, onClose }: RecurringInvoiceTemplateDialogProps) {
  const today = useToday();
  const form = useRecordForm(
    templateFields,
    editing ?? { nextRunDate: today, lineItemsTemplate: [NEW_LINE] },
  );
  const { billingOrgId, clientId, nextRunDate, lineItemsTemplate: lines } = form.values;
  const createTemplate = useCreateRecurringInvoiceTemplate().mutateAsync;
  const updateTemplate = useUpdateRecurringInvoiceTemplate().mutateAsync;
  const { save, isSaving } = useSaving(
    () =>
      editing
        ? form.update((changes) => updateTemplate({ id: editing.id, ...changes }))
        : createTemplate(form.filledValues()),
    {
      // If the next run date is today, the server creates the invoice immediately.
      successMessage: (template) =>
        nextRunDate === today &&
        template.nextRunDate > today && {
          title: "Template saved",
          body: `Today's invoice was created as a draft. The next one will be created on ${formatDateOnly(template.nextRunDate)}.`,
        },
      errorTitle: "Could not save recurring invoice template",
      form,
      close: onClose,
    },
  );

  return (
    <EditDialog
      title={editing ? "Edit Recurring Invoice Template" : "Add Recurring Invoice Template"}
      width={860}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={!!billingOrgId && !!clientId && !!nextRunDate && areLinesComplete(lines)}
      saveLabel="Save Template"
      onClose={onClose}
    >
      <FieldGrid>
        <PartyFields form={form} />
        <SelectField
          form={form}
          name="frequency"
          label="Frequency"
          required
          options={recurringInvoiceFrequencies.map((value) => ({ value, label: FREQUENCY_LABEL[value] }))}
        />
        <DateField form={form} name="nextRunDate" label="Next Run Date" required />
        <BankAccountField form={form} />
        <CheckboxField form={form} name="active" label="Active" className="mt-5" />
      </FieldGrid>
      <TemplateLines
        lines={lines}
        onChange={(lineItemsTemplate) => form.set({ lineItemsTemplate })}
        fieldError={form.fieldError}
      />
      <TextareaField form={form} name="note" label="Note" rows={2} maxLength={2000} />
    </EditDialog>
  );
}
