import { Paperclip } from "lucide-react";
import {
  taskExpenseIncurredBy,
  taskExpensePaymentTypes,
  taskExpenseTransactionTypes,
} from "@/contract/constants/taskExpenses";
import type { Task } from "@/contract/tasks";
import { shortTaskId } from "@/rules/tasks/taskRow";
import { useAuthStore } from "@/ui/data/authStore";
import { useCreateTaskExpense } from "@/ui/data/taskExpenses";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { useToday } from "@/ui/kit/useToday";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { AmountField, DateField, SelectField } from "@/ui/records/RecordFields";
import type { EntryDialogProps } from "@/ui/records/useEntryDialog";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const PARTICULARS = ["Travel", "Courier", "Government Fees", "Stamp Duty", "Printing & Stationery", "Other"];

const expenseFields = fieldsFor<"taskExpenses.create">()({
  transactionType: "Billable to Client",
  particulars: "",
  amount: null,
  expenseDate: "",
  paymentType: "Cash",
  incurredBy: "Employee",
});

export function AddExpenseDialog({ task, ...dialog }: EntryDialogProps & { task: Task }) {
  const { userId, userName } = useAuthStore();
  const createExpense = useCreateTaskExpense(task.id).mutateAsync;
  const form = useRecordForm(expenseFields, { expenseDate: useToday() });
  const { particulars, amount, expenseDate, incurredBy } = form.values;
  const isPaidByEmployee = incurredBy === "Employee";

  const { save, isSaving } = useSaving(
    () => createExpense({ ...form.filledValues(), employeeId: isPaidByEmployee ? userId : undefined }),
    { successMessage: "Expense added", errorTitle: "Could not add expense", form, close: dialog.onClose },
  );

  return (
    <EditDialog
      {...dialog}
      title="Out-of-Pocket Expenses"
      subtitle="· Client locked to task"
      width={640}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={particulars !== "" && (amount ?? 0) > 0 && expenseDate !== ""}
      saveLabel="Submit"
    >
      <FieldGrid>
        <SelectField
          form={form}
          name="transactionType"
          label="Transaction Type"
          required
          options={optionsFromNames(taskExpenseTransactionTypes)}
        />
        <SelectField
          form={form}
          name="particulars"
          label="Particulars"
          required
          placeholder="Select Particulars"
          options={optionsFromNames(PARTICULARS)}
        />
        <dl className="col-span-full grid grid-cols-3 gap-4 rounded-control bg-header px-3 py-2">
          <ReadOnlyField label="Client" value={task.businessName ?? "—"} />
          <ReadOnlyField label="Task ID" value={shortTaskId(task.id)} />
          <ReadOnlyField label="Particular" value={particulars || "-"} />
        </dl>
        <AmountField form={form} name="amount" label="Amount" required placeholder="Enter amount" />
        <DateField form={form} name="expenseDate" label="Expense Date" required />
        <SelectField
          form={form}
          name="paymentType"
          label="Payment Type"
          required
          options={optionsFromNames(taskExpensePaymentTypes)}
        />
        <FormField label="Expense Incurred By" required>
          <PillRadioGroup
            aria-label="Expense Incurred By"
            options={taskExpenseIncurredBy}
            value={incurredBy}
            onValueChange={(incurredBy) => form.set({ incurredBy })}
          />
        </FormField>
        {isPaidByEmployee && (
          <FormField label="Employee Name" hint="Auto-filled with your name">
            <Input disabled value={userName} />
          </FormField>
        )}
      </FieldGrid>
      <Button className="mt-4" onClick={() => showComingSoonToast("Add Attachments")}>
        <Icon icon={Paperclip} size={14} />
        Add Attachments
      </Button>
    </EditDialog>
  );
}

const ReadOnlyField = ({ label, value }: { label: string; value: string }) => (
  <div className="min-w-0">
    <dt className="text-subtle text-tiny">{label}</dt>
    <dd className="truncate font-medium text-primary" title={value}>
      {value}
    </dd>
  </div>
);
