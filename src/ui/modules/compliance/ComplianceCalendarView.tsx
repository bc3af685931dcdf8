import { CalendarDays } from "lucide-react";
import { useMemo } from "react";
import type { Task } from "@/contract/tasks";
import { shiftMonth, tasksByDueDate } from "@/rules/calendar/months";
import { categoryHue, UNCATEGORIZED } from "@/rules/services/categoryHue";
import { useTasks } from "@/ui/data/tasks";
import { Button } from "@/ui/kit/Button";
import { CalendarChip } from "@/ui/kit/CalendarChip";
import { formatMonth } from "@/ui/kit/dates";
import { MonthArrowButton } from "@/ui/kit/MonthArrowButton";
import { MonthGrid } from "@/ui/kit/MonthGrid";
import { SectionCard } from "@/ui/kit/SectionCard";
import { useToday } from "@/ui/kit/useToday";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { QueryState } from "@/ui/records/QueryState";

const SHORT_LABELS: Record<string, string> = {
  "TDS/TCS": "TDS",
  "Professional Tax": "PT",
  "Advance Tax": "ADV TAX",
  "Income Tax": "IT",
};
const categoryShortLabel = (category: string) => SHORT_LABELS[category] ?? category.toUpperCase();

const needsFiling = ({ filingStatus }: Task) => filingStatus !== "Not Applicable";
const isFiled = ({ filingStatus }: Task) => filingStatus === "Filed";

function getStatusText(task: Task): string {
  if (!needsFiling(task)) return "N/A";
  return isFiled(task) ? "1/1" : "0/1";
}

/** The calendar shows a task as soon as the month has begun in which it is due. */
function tasksDueUntilThisMonth(tasks: readonly Task[], today: string): Task[] {
  const thisMonth = today.slice(0, 7);
  return tasks.filter(({ targetDate }) => targetDate && targetDate.slice(0, 7) <= thisMonth);
}

interface ComplianceCalendarViewProps {
  onTaskSelect: (task: Task) => void;
}

/** A calendar of the returns that are due on each day, with the number of those that are filed. */
export function ComplianceCalendarView({ onTaskSelect }: ComplianceCalendarViewProps) {
  const query = useTasks();
  const today = useToday();
  const [month, setMonth] = useStateWithDefault(today.slice(0, 7));
  const entries = useMemo(
    () => tasksByDueDate(tasksDueUntilThisMonth(query.data ?? [], today)),
    [query.data, today],
  );

  return (
    <SectionCard
      icon={CalendarDays}
      title="Compliance Calendar"
      className="min-h-100 flex-1"
      actions={
        <>
          <MonthArrowButton direction="previous" onClick={() => setMonth(shiftMonth(month, -1))} />
          <Button
            variant="ghost"
            title="Back to this month"
            className="min-w-32"
            onClick={() => setMonth(today.slice(0, 7))}
          >
            {formatMonth(month)}
          </Button>
          <MonthArrowButton direction="next" onClick={() => setMonth(shiftMonth(month, 1))} />
        </>
      }
    >
      <QueryState query={query} noun="tasks">
        <MonthGrid
          month={month}
          today={today}
          entries={entries}
          collapsedLimit={3}
          getDayNote={(day, tasks) => {
            if (day === today) return "Today";
            const filings = tasks.filter(needsFiling);
            return filings.length > 0
              ? `${filings.filter(isFiled).length}/${filings.length} Filed`
              : undefined;
          }}
        >
          {(task) => {
            const category = task.serviceCategory || UNCATEGORIZED;
            return (
              <CalendarChip
                hue={categoryHue(category)}
                name={task.name}
                detail={categoryShortLabel(category)}
                status={getStatusText(task)}
                clientName={task.businessName}
                isDone={isFiled(task) || !needsFiling(task)}
                onClick={() => onTaskSelect(task)}
              />
            );
          }}
        </MonthGrid>
      </QueryState>
    </SectionCard>
  );
}
