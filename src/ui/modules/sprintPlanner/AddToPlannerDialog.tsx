import { ClipboardList } from "lucide-react";
import { useDeferredValue, useMemo } from "react";
import type { Task } from "@/contract/tasks";
import { shortTaskCode } from "@/rules/sprintPlanner/scorecard";
import {
  filterOptions,
  sortOpenTasksFirst,
  TASK_FILTER_NAMES,
  TASK_FILTERS,
  taskFiltersAfterSelection,
} from "@/rules/sprintPlanner/taskFilters";
import { useAddSprintPlannerEntries } from "@/ui/data/sprintPlanner";
import { useTasks } from "@/ui/data/tasks";
import { EmptyState } from "@/ui/kit/EmptyState";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { SearchableSelect } from "@/ui/kit/fields/SearchableSelect";
import { SectionCard } from "@/ui/kit/SectionCard";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { pluralize } from "@/ui/kit/text";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { QueryState } from "@/ui/records/QueryState";
import { DateField } from "@/ui/records/RecordFields";
import type { EntryDialogProps } from "@/ui/records/useEntryDialog";
import { useList } from "@/ui/records/useList";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { useSearchText } from "@/ui/records/useSearchText";
import { useSelection } from "@/ui/records/useSelection";

const planFields = fieldsFor<"sprintPlanner.addEntries">()({ date: "" });
const NO_TASKS: Task[] = [];
const getSearchTexts = ({ name }: Task) => [name];

const COLUMNS: TableColumn<Task>[] = [
  codeColumn("Task ID", ({ id }) => shortTaskCode(id), { width: 98 }),
  textColumn("Assignee", ({ assigneeName }) => assigneeName, { width: 118 }),
  nameColumn("Task Name", ({ name }) => name, { width: 194, pinned: false }),
  textColumn("Client", ({ businessName }) => businessName, { width: 160 }),
  textColumn("Service", ({ serviceName }) => serviceName, { width: 130 }),
  textColumn("Reviewer", ({ reviewerName }) => reviewerName, { width: 118 }),
  textColumn("Status", ({ status }) => status, { width: 156, grows: false }),
  dateColumn("Start Date", ({ startDate }) => startDate, { width: 112 }),
  dateColumn("End Date", ({ endDate }) => endDate, { width: 112 }),
];

interface AddToPlannerDialogProps extends EntryDialogProps {
  /** The date that the planner shows. */
  defaultDate: string;
}

/** Adds tasks to the plan of a day. */
export function AddToPlannerDialog({ defaultDate, ...dialog }: AddToPlannerDialogProps) {
  const query = useTasks();
  const sortedTasks = useMemo(() => query.data && sortOpenTasksFirst(query.data), [query.data]);
  const list = useList(sortedTasks, { getSearchTexts, filters: TASK_FILTERS });
  const selection = useSelection(sortedTasks);
  const form = useRecordForm(planFields, { date: defaultDate });
  const { ids: taskIds } = selection;
  const { member, client, service, task } = list.query.chosen;
  // The options are only calculated after the dialog is shown, and not again for each typed character of the search,
  // because there may be thousands of tasks.
  const tasks = useDeferredValue(query.data ?? NO_TASKS, NO_TASKS);
  const options = useMemo(
    () => filterOptions(tasks, { member, client, service, task }),
    [tasks, member, client, service, task],
  );
  const search = useSearchText(list.query.search, (search) => list.changeQuery({ search }));

  const add = useAddSprintPlannerEntries();
  const { save, isSaving } = useSaving(() => add.mutateAsync({ ...form.filledValues(), taskIds }), {
    successMessage: {
      title: "Added to planner",
      body: `${pluralize(taskIds.length, "task")} scheduled for ${form.values.date}.`,
    },
    errorTitle: "Could not add to planner",
    form,
    close: dialog.onClose,
  });

  return (
    <EditDialog
      {...dialog}
      title="Add Task to Planner"
      width={1300}
      form={{ ...form, isChanged: form.isChanged || taskIds.length > 0 }}
      onSave={() => form.hasMissingFields({ date: "Sprint Date" }) || save()}
      isSaving={isSaving}
      canSave={taskIds.length > 0}
      saveLabel="Add to Planner"
    >
      <div className="mb-4 grid grid-cols-[repeat(auto-fit,minmax(168px,1fr))] items-start gap-x-4 gap-y-3">
        <DateField form={form} name="date" label="Sprint Date" required />
        {TASK_FILTER_NAMES.map((name) => (
          <FormField key={name} label={TASK_FILTERS[name].label}>
            <SearchableSelect
              options={options[name]}
              placeholder={TASK_FILTERS[name].allLabel}
              value={list.query.chosen[name] ?? ""}
              onValueChange={(value) => list.changeQuery({ chosen: taskFiltersAfterSelection(name, value) })}
            />
          </FormField>
        ))}
        <FormField label="Search">
          <Input
            placeholder="Search tasks…"
            value={search.value}
            onChange={(event) => search.onChange(event.target.value)}
            // Enter would submit the dialog, although the user is still looking for tasks.
            onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
          />
        </FormField>
      </div>
      <SectionCard
        icon={ClipboardList}
        title="Today's Task List"
        className="h-[max(320px,calc(86vh-260px))] short:h-75"
      >
        <DataTable
          columns={COLUMNS}
          {...list.tableProps}
          {...selection.tableProps}
          rowHeight={44}
          fillHeight
          emptyState={
            <QueryState query={query} noun="tasks">
              <EmptyState
                icon={ClipboardList}
                title="No tasks match"
                description="Try widening the filters above."
              />
            </QueryState>
          }
        />
      </SectionCard>
    </EditDialog>
  );
}
