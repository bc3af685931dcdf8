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
import { RemoveButton } from "./RemoveButton";
import { TeamScorecardBoard } from "./TeamScorecardBoard";

const MODES = [
  { id: "day", label: "Day" },
  { id: "list", label: "List" },
];
/** How far the list reaches back and ahead. */
const DAYS_AROUND = 30;

const NOTHING_PLANNED = {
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

/** Which tasks are worked on which day, and how the team stands on the plan of a day. */
export function SprintPlannerView() {
  const today = useToday();
  const [from, to] = [shiftDate(today, -DAYS_AROUND), shiftDate(today, DAYS_AROUND)];
  const [mode, setMode] = useState(MODES[0].id);
  const [date, setDate] = useStateWithDefault(today);
  const adding = useEntryDialog();
  const range = useSprintPlannerRange(from, to);
  const isInRange = from <= date && date <= to;
  const day = useSprintPlannerByDate(
    date,
    isInRange ? range.data?.filter((entry) => entry.date === date) : undefined,
  );
  const remove = useRemoveSprintPlannerEntry().mutateAsync;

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
        <Button variant="primary" onClick={adding.open}>
          <Icon icon={Plus} size={14} />
          Add
        </Button>
      </PageActions>
      {adding.dialog && <AddToPlannerDialog defaultDate={date} {...adding.dialog} />}

      <ScreenBody>
        {mode === "day" ? (
          <TeamScorecardBoard
            date={date}
            entries={day.data ?? []}
            onRemove={remove}
            emptyState={
              <QueryState query={day} noun="the plan">
                <EmptyState {...NOTHING_PLANNED} />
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
                  <RemoveButton
                    variant="ghost"
                    size="sm"
                    aria-label={`Remove ${taskName}`}
                    onRemove={() => remove(id)}
                  >
                    <span className="text-danger">Remove</span>
                  </RemoveButton>
                ),
              },
            ]}
            data={range.data ?? []}
            fillHeight
            emptyState={
              <QueryState query={range} noun="the plan">
                <EmptyState
                  {...NOTHING_PLANNED}
                  action={
                    <Button variant="primary" onClick={adding.open}>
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
