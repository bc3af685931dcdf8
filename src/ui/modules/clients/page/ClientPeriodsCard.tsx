import type { LucideIcon } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { Task } from "@/contract/tasks";
import { financialYearOf } from "@/rules/calendar/financialYear";
import {
  activeFromLabel,
  buildCadenceData,
  type CadenceFilter,
  type PeriodState,
  type RecurringEnrollment,
  recurringEnrollments,
  tasksByPeriod,
} from "@/rules/services/periodMatrix";
import { periodTaskKey, type SchedulePeriod, withDueTimings } from "@/rules/services/schedule";
import { useClientServiceEnrollments } from "@/ui/data/clientServiceEnrollments";
import { useServices } from "@/ui/data/services";
import { useClientTasks } from "@/ui/data/tasks";
import { Badge } from "@/ui/kit/Badge";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { LeadCell, PeriodMatrixGrid } from "@/ui/kit/tables/PeriodMatrixGrid";
import { useToday } from "@/ui/kit/useToday";
import { CadenceTabs } from "@/ui/modules/services/periods/CadenceTabs";
import type { ClientPeriod } from "@/ui/modules/services/periods/clientPeriod";
import { PeriodCells } from "@/ui/modules/services/periods/PeriodCells";
import { OwnTasksInPeriodsNote } from "@/ui/modules/tasks/OwnTasksNote";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";
import { QueryState } from "@/ui/records/QueryState";

/** Returns the client's recurring services with their tasks. There are no services until everything is loaded. */
export function useRecurringClientServices(clientId: string) {
  const enrollmentsQuery = useClientServiceEnrollments(clientId);
  const servicesQuery = useServices();
  const tasksQuery = useClientTasks(clientId);
  const missingQuery = [enrollmentsQuery, servicesQuery, tasksQuery].find(({ data }) => data === undefined);
  const tasksByKey = tasksByPeriod(tasksQuery.data ?? []);
  return {
    /** For loading and error messages: the first query without data, if there is one. */
    query: missingQuery ?? enrollmentsQuery,
    enrollments: missingQuery
      ? []
      : recurringEnrollments(
          withDueTimings(enrollmentsQuery.data ?? [], servicesQuery.data ?? []).map((enrollment) => ({
            ...enrollment,
            clientId,
          })),
        ),
    findTask: (serviceId: string, periodKey: string) =>
      tasksByKey.get(periodTaskKey({ clientId, serviceId, periodKey })),
  };
}

interface ClientPeriodsCardProps {
  recurringServices: ReturnType<typeof useRecurringClientServices>;
  icon: LucideIcon;
  title: string;
  /** The heading of the first column, such as "Service". */
  rowHeading: string;
  frequencyTone: "info" | "neutral";
  /** Used in loading and error messages, such as "recurring services". */
  noun: string;
  emptyText: { title: string; description: string };
  getState: (
    enrollment: RecurringEnrollment,
    period: SchedulePeriod,
    task: Task | undefined,
    today: string,
  ) => PeriodState | undefined;
  onOpen?: (period: ClientPeriod) => void;
  actions?: ReactNode;
}

/** A table of the client's recurring services, with a column for each period of a financial year. */
export function ClientPeriodsCard({
  recurringServices: { query, enrollments, findTask },
  icon,
  title,
  rowHeading,
  frequencyTone,
  noun,
  emptyText,
  getState,
  onOpen,
  actions,
}: ClientPeriodsCardProps) {
  const today = useToday();
  const [year, setYear] = useStateWithDefault(financialYearOf(today));
  const [cadence, setCadence] = useState<CadenceFilter>("all");
  const { groups, rows } = buildCadenceData(enrollments, year, cadence);

  if (enrollments.length === 0) {
    return (
      <SectionCard icon={icon} title={title}>
        <QueryState query={query} noun={noun}>
          <EmptyState icon={icon} hue="blue" {...emptyText} />
        </QueryState>
      </SectionCard>
    );
  }
  return (
    <>
      <OwnTasksInPeriodsNote />
      <SectionCard
        icon={icon}
        title={title}
        count={rows.length}
        // In a low window, the card shrinks to 300px and scrolls inside. With few rows, it is even lower.
        className="min-h-[calc-size(min-content,min(size,300px))]"
        actions={
          <>
            <CadenceTabs value={cadence} onChange={setCadence} />
            {actions}
            <FinancialYearSwitcher year={year} onChange={setYear} />
          </>
        }
      >
        {/* This width leaves enough space for twelve months in a large window. */}
        <PeriodMatrixGrid leadColumns={[{ label: rowHeading, width: 316 }]} groups={groups} rows={rows}>
          {(row) => (
            <>
              <LeadCell>
                <button
                  type="button"
                  className="block max-w-full truncate font-semibold text-primary hover:text-brand hover:underline"
                  onClick={() => openService(row)}
                >
                  {row.serviceName}
                </button>
                <p className="mt-px mb-[3px] flex gap-1">
                  <Badge variant="info">{row.category.toUpperCase()}</Badge>
                  <Badge variant={frequencyTone}>{row.frequency.toUpperCase()}</Badge>
                </p>
                <p className="text-[11px] text-faint leading-[14px]">
                  Active from: {activeFromLabel(row, year)}
                </p>
              </LeadCell>
              <PeriodCells
                enrollment={row}
                year={year}
                groups={groups}
                getState={(enrollment, period) =>
                  getState(enrollment, period, findTask(enrollment.serviceId, period.key), today)
                }
                onOpen={onOpen}
              />
            </>
          )}
        </PeriodMatrixGrid>
      </SectionCard>
    </>
  );
}

const openService = ({ serviceId, serviceName }: RecurringEnrollment) =>
  useShellStore.getState().openView({ kind: "serviceAdd", serviceId }, serviceName);
