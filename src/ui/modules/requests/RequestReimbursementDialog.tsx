import { useClientOptions } from "@/ui/data/clients";
import { useRequestReimbursement } from "@/ui/data/reimbursement";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { AmountField, DateField, SelectField, TextareaField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const claimFields = fieldsFor<"reimbursement.create">()({
  category: "",
  amount: null,
  expenseDate: "",
  clientId: "",
  description: "",
});

const MISSING_DETAILS = { title: "Missing details", body: "Fill in category, amount and expense date." };

/** Requests the reimbursement of an expense that the user has paid for the firm. */
export function RequestReimbursementDialog({ onClose }: { onClose: () => void }) {
  const request = useRequestReimbursement().mutateAsync;
  const clients = useClientOptions();
  const form = useRecordForm(claimFields);
  const { amount } = form.values;
  const { save, isSaving } = useSaving(() => request(form.filledValues()), {
    successMessage: "Expense claim submitted",
    errorTitle: "Could not submit claim",
    form,
    close: onClose,
  });

  function submit() {
    const labels = { category: "Category", amount: "Amount", expenseDate: "Expense Date" };
    if (form.hasMissingFields(labels, MISSING_DETAILS)) return;
    if ((amount ?? 0) <= 0) return useToastStore.getState().push({ ...MISSING_DETAILS, tone: "danger" });
    save();
  }

  return (
    <EditDialog
      title="Request Reimbursement"
      width={480}
      form={form}
      onSave={submit}
      isSaving={isSaving}
      saveLabel="Submit Claim"
      savingLabel="Submitting…"
      onClose={onClose}
    >
      <FieldGrid>
        <TextField
          form={form}
          name="category"
          label="Category"
          required
          placeholder="Travel, Office supplies, Meals…"
          maxLength={100}
          className="col-span-full"
        />
        <AmountField form={form} name="amount" label="Amount (₹)" required />
        <DateField form={form} name="expenseDate" label="Expense Date" required />
        <SelectField
          form={form}
          name="clientId"
          label="Client (optional)"
          placeholder="Attribute this expense to a client…"
          emptyOptionLabel="No client"
          options={clients}
          className="col-span-full"
        />
        <TextareaField
          form={form}
          name="description"
          label="Description"
          rows={3}
          maxLength={1000}
          className="col-span-full"
        />
      </FieldGrid>
    </EditDialog>
  );
}
