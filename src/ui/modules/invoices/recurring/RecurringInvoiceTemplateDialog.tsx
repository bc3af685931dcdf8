import { useState } from "react";
import { recurringInvoiceFrequencies } from "@/contract/choices/recurringInvoiceTemplates";
import type { RecurringInvoiceTemplate } from "@/contract/recurringInvoiceTemplates";
import {
  getRecurringInvoiceTemplate,
  useCreateRecurringInvoiceTemplate,
  useUpdateRecurringInvoiceTemplate,
} from "@/ui/data/recurringInvoiceTemplates";
import { localTodayIso } from "@/ui/kit/dates";
import { isComplete } from "@/ui/modules/invoices/edit/invoiceForm";
import { BankAccountField, PartyFields } from "@/ui/modules/invoices/PartyFields";
import { ReplaceLinesDialog } from "@/ui/modules/invoices/ReplaceLinesDialog";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { CheckboxField, DateField, SelectField, TextareaField } from "@/ui/records/RecordFields";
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
  const create = useCreateRecurringInvoiceTemplate().mutateAsync;
  const update = useUpdateRecurringInvoiceTemplate().mutateAsync;
  /** What somebody else has made of the lines, while the user is asked whether his take their place. */
  const [others, setOthers] = useState<RecurringInvoiceTemplate["lineItemsTemplate"]>();
  /** Whether it was stored: not over lines that the user hasn't seen. */
  async function store(seen: typeof lines): Promise<boolean> {
    if (!editing) {
      await create(form.filledIn());
      return true;
    }
    const changes = form.changes();
    if (changes.lineItemsTemplate) {
      const stored = (await getRecurringInvoiceTemplate(editing.id)).lineItemsTemplate;
      if (JSON.stringify(stored) !== JSON.stringify(seen)) {
        setOthers(stored);
        return false;
      }
    }
    await update({ id: editing.id, ...changes });
    return true;
  }
  const { save, isSaving } = useSaving(store, {
    failed: "Could not save recurring invoice template",
    form,
    close: (isStored) => isStored && onClose(),
  });

  return (
    <EditDialog
      title={editing ? "Edit Recurring Invoice Template" : "Add Recurring Invoice Template"}
      width={860}
      form={form}
      onSave={() => save(form.before.lineItemsTemplate)}
      isSaving={isSaving}
      canSave={!!billingOrgId && !!clientId && !!nextRunDate && isComplete(lines)}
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
        refusalOf={form.refusalOf}
      />
      <TextareaField form={form} name="note" label="Note" rows={2} maxLength={2000} />
      {others && (
        <ReplaceLinesDialog
          noun="template"
          others={others}
          onReplace={() => save(others)}
          onClose={() => setOthers(undefined)}
        />
      )}
    </EditDialog>
  );
}
