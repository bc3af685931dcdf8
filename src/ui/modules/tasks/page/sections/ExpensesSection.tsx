import { Check, EllipsisVertical } from "lucide-react";
import type { TaskExpense } from "@/contract/taskExpenses";
import type { Task } from "@/contract/tasks";
import { usePermissions } from "@/ui/data/authStore";
import { useTaskExpenses, useUpdateTaskExpense } from "@/ui/data/taskExpenses";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import {
  amountColumn,
  badgeColumn,
  dateColumn,
  nameColumn,
  numberColumn,
  textColumn,
} from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { AddExpenseDialog } from "./AddExpenseDialog";
import { ExpenseSummaryCard } from "./ExpenseSummaryCard";
import { RecordsPanel } from "./RecordsPanel";

const STATUS_TONES: Record<TaskExpense["status"], BadgeVariant> = {
  Pending: "warning",
  Approved: "success",
  Rejected: "danger",
};

const DETAIL_COLUMNS: TableColumn<TaskExpense>[] = [
  nameColumn("User", ({ incurredBy, employeeName }) => (incurredBy === "Employee" ? employeeName : "Firm"), {
    width: 104,
  }),
  dateColumn("Date", ({ expenseDate }) => expenseDate, { width: 100 }),
  textColumn("Particulars", ({ particulars }) => particulars, { width: 100 }),
  badgeColumn(
    "Transaction",
    ({ transactionType }) => transactionType,
    ({ transactionType }) => (transactionType === "Billable to Client" ? "info" : "neutral"),
    { width: 126 },
  ),
  amountColumn("Amount", ({ amount }) => amount, { form: "ungrouped", width: 88 }),
  numberColumn("Attachments", ({ attachmentCount }) => attachmentCount ?? 0, { width: 85 }),
  textColumn("Paid By", ({ paymentType }) => paymentType, { width: 80, grows: false }),
  badgeColumn(
    "Status",
    ({ status }) => status,
    ({ status }) => STATUS_TONES[status],
    { width: 80 },
  ),
];

/** The task's expenses and their budget. */
export function ExpensesSection({ task }: { task: Task }) {
  const query = useTaskExpenses(task.id);
  const { items, budgetAmount, actualAmount } = query.data ?? {};
  const entryDialog = useEntryDialog();
  const columns: TableColumn<TaskExpense>[] = [
    ...DETAIL_COLUMNS,
    {
      header: "Paid",
      width: 46,
      cell: (expense) => <PaidButton expense={expense} />,
    },
    textColumn("Linked To", ({ invoiceLineItemId }) => invoiceLineItemId && "Invoice", {
      width: 70,
      grows: false,
    }),
    {
      header: "Actions",
      width: 62,
      cell: () => (
        <IconButton
          icon={EllipsisVertical}
          title="Expense actions"
          onClick={() => showComingSoonToast("Expense actions")}
        />
      ),
    },
  ];

  return (
    <div className="grid gap-4">
      <div className="grid grid-cols-[repeat(auto-fit,minmax(200px,1fr))] gap-3">
        <ExpenseSummaryCard hue="blue" label="Budget Amount" amount={budgetAmount} editable />
        <ExpenseSummaryCard hue="orange" label="Actual Amount" amount={actualAmount} />
        <ExpenseSummaryCard
          hue="green"
          label="Variance"
          amount={query.data && query.data.budgetAmount - query.data.actualAmount}
          tone="success"
        />
      </div>
      <RecordsPanel
        title="Expenses"
        query={query}
        records={items}
        getSearchTexts={({ particulars, employeeName, transactionType, paymentType, status }) => [
          particulars,
          employeeName,
          transactionType,
          paymentType,
          status,
        ]}
        columns={columns}
        onAdd={entryDialog.open}
      />
      {entryDialog.dialog && <AddExpenseDialog task={task} {...entryDialog.dialog} />}
    </div>
  );
}

function PaidButton({ expense: { id, paid, employeeId } }: { expense: TaskExpense }) {
  const updateExpense = useUpdateTaskExpense().mutateAsync;
  const paidToggle = useSavedToggle(Boolean(paid), (isPaid) => updateExpense({ id, paid: isPaid }), {
    errorTitle: "Could not update expense",
  });
  const isOwn = usePermissions().isForbiddenSelfApproval(employeeId);
  const action = paidToggle.isOn ? "Mark unpaid" : "Mark paid";
  return (
    <IconButton
      icon={Check}
      color={paidToggle.isOn ? "success" : "faint"}
      title={isOwn ? "You can't mark your own expenses as paid" : action}
      disabled={isOwn || paidToggle.isSaving}
      onClick={paidToggle.toggle}
    />
  );
}
