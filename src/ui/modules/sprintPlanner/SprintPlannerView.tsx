import { ClipboardList, Plus } from "lucide-react";
import { useState } from "react";
import type { SprintPlannerEntry } from "@/contract/sprintPlanner";
import {
  useRemoveSprintPlannerEntry,
  useSprintPlannerByDate,
  useSprintPlannerRange,
} from "@/ui/data/sprintPlanner";
import { Button } from "@/ui/kit/Button";
import { shiftDate } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { FyRangeSwitcher } from "@/ui/kit/fields/FyRangeSwitcher";
import { Icon } from "@/ui/kit/Icon";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { badgeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { useToday } from "@/ui/kit/useToday";
import { PageActions } from "@/ui/navigation/PageActions";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { QueryState } from "@/ui/records/QueryState";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { AddToPlannerDialog } from "./AddToPlannerDialog";
import { RemoveFromPlannerButton } from "./RemoveFromPlannerButton";
import { TeamScorecardBoard } from "./TeamScorecardBoard";

const MODES = [
  { id: "day", label: "Day" },
  { id: "list", label: "List" },
];
/** The list contains this many days before today, and as many after it. */
const LIST_DAYS_AROUND_TODAY = 30;

const EMPTY_PLAN_TEXT = {
  icon: ClipboardList,
  title: "Organize today's tasks",
  description: "Prioritize what matters, and get things done.",
};

const COLUMNS: TableColumn<SprintPlannerEntry>[] = [
  dateColumn("Date", ({ date }) => date),
  nameColumn("Task Name", ({ taskName }) => taskName, { pinned: false }),
  textColumn("Client", ({ businessName }) => businessName),
  textColumn("Service", ({ serviceName }) => serviceName, { width: 130 }),
  textColumn("Assignee", ({ assigneeName }) => assigneeName, { width: 120 }),
  textColumn("Reviewer", ({ reviewerName }) => reviewerName, { width: 120 }),
  badgeColumn(
    "Status",
    ({ status }) => status,
    () => "neutral",
    { width: 160 },
  ),
];

/** Shows which tasks are planned for a day, with the progress of each staff member. */
export function SprintPlannerView() {
  const today = useToday();
  const [from, to] = [shiftDate(today, -LIST_DAYS_AROUND_TODAY), shiftDate(today, LIST_DAYS_AROUND_TODAY)];
  const [mode, setMode] = useState(MODES[0].id);
  const [date, setDate] = useStateWithDefault(today);
  const entryDialog = useEntryDialog();
  const rangeQuery = useSprintPlannerRange(from, to);
  const isInRange = from <= date && date <= to;
  const dayQuery = useSprintPlannerByDate(
    date,
    isInRange ? rangeQuery.data?.filter((entry) => entry.date === date) : undefined,
  );
  const removeEntry = useRemoveSprintPlannerEntry().mutateAsync;

  return (
    <>
      <PageActions>
        {mode === "day" && (
          <FyRangeSwitcher
            unit="day"
            label={date}
            onPrev={() => setDate(shiftDate(date, -1))}
            onNext={() => setDate(shiftDate(date, 1))}
          />
        )}
        <SegmentedTabs variant="pill" aria-label="View" items={MODES} value={mode} onValueChange={setMode} />
        <Button variant="primary" onClick={entryDialog.open}>
          <Icon icon={Plus} size={14} />
          Add
        </Button>
      </PageActions>
      {entryDialog.dialog && <AddToPlannerDialog defaultDate={date} {...entryDialog.dialog} />}

      <ScreenBody>
        {mode === "day" ? (
          <TeamScorecardBoard
            date={date}
            entries={dayQuery.data ?? []}
            onRemove={removeEntry}
            emptyState={
              <QueryState query={dayQuery} noun="the plan">
                <EmptyState {...EMPTY_PLAN_TEXT} />
              </QueryState>
            }
          />
        ) : (
          <DataTable
            columns={[
              ...COLUMNS,
              {
                header: "",
                width: 90,
                cell: ({ id, taskName }) => (
                  <RemoveFromPlannerButton
                    variant="ghost"
                    size="sm"
                    aria-label={`Remove ${taskName}`}
                    onRemove={() => removeEntry(id)}
                  >
                    <span className="text-danger">Remove</span>
                  </RemoveFromPlannerButton>
                ),
              },
            ]}
            data={rangeQuery.data ?? []}
            fillHeight
            emptyState={
              <QueryState query={rangeQuery} noun="the plan">
                <EmptyState
                  {...EMPTY_PLAN_TEXT}
                  action={
                    <Button variant="primary" onClick={entryDialog.open}>
                      + Add
                    </Button>
                  }
                />
              </QueryState>
            }
          />
        )}
      </ScreenBody>
    </>
  );
}
