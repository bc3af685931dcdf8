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
import { OwnPeriodsNote } from "@/ui/modules/tasks/OwnTasksNote";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";
import { QueryState } from "@/ui/records/QueryState";

/** The recurring services that a client takes, with their tasks: nothing until all of it is there. */
export function useClientPeriods(clientId: string) {
  const enrollments = useClientServiceEnrollments(clientId);
  const services = useServices();
  const tasks = useClientTasks(clientId);
  const missing = [enrollments, services, tasks].find(({ data }) => data === undefined);
  const byPeriod = tasksByPeriod(tasks.data ?? []);
  return {
    /** What is still awaited, or has failed. */
    query: missing ?? enrollments,
    taken: missing
      ? []
      : recurringEnrollments(
          withDueTimings(enrollments.data ?? [], services.data ?? []).map((enrollment) => ({
            ...enrollment,
            clientId,
          })),
        ),
    taskOf: (serviceId: string, periodKey: string) =>
      byPeriod.get(periodTaskKey({ clientId, serviceId, periodKey })),
  };
}

interface ClientPeriodsCardProps {
  periods: ReturnType<typeof useClientPeriods>;
  icon: LucideIcon;
  title: string;
  /** What the rows are, at the head of their column. */
  lead: string;
  cadenceTone: "info" | "neutral";
  /** "recurring services" */
  what: string;
  empty: { title: string; description: string };
  stateOf: (
    taken: RecurringEnrollment,
    period: SchedulePeriod,
    task: Task | undefined,
    today: string,
  ) => PeriodState | undefined;
  onOpen?: (period: ClientPeriod) => void;
  actions?: ReactNode;
}

/** A client's recurring services against the periods of a financial year. */
export function ClientPeriodsCard({
  periods: { query, taken, taskOf },
  icon,
  title,
  lead,
  cadenceTone,
  what,
  empty,
  stateOf,
  onOpen,
  actions,
}: ClientPeriodsCardProps) {
  const today = useToday();
  const [year, setYear] = useStateWithDefault(financialYearOf(today));
  const [cadence, setCadence] = useState<CadenceFilter>("all");
  const { groups, rows } = buildCadenceData(taken, year, cadence);

  if (taken.length === 0) {
    return (
      <SectionCard icon={icon} title={title}>
        <QueryState query={query} noun={what}>
          <EmptyState icon={icon} hue="blue" {...empty} />
        </QueryState>
      </SectionCard>
    );
  }
  return (
    <>
      <OwnPeriodsNote />
      <SectionCard
        icon={icon}
        title={title}
        count={rows.length}
        // It scrolls by itself where the window is short, but is no higher than its rows.
        className="min-h-[calc-size(min-content,min(size,300px))]"
        actions={
          <>
            <CadenceTabs value={cadence} onChange={setCadence} />
            {actions}
            <FinancialYearSwitcher year={year} onChange={setYear} />
          </>
        }
      >
        {/* Twelve months fit beside it in a large window. */}
        <PeriodMatrixGrid leadColumns={[{ label: lead, width: 316 }]} groups={groups} rows={rows}>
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
                  <Badge variant={cadenceTone}>{row.frequency.toUpperCase()}</Badge>
                </p>
                <p className="text-[11px] text-faint leading-[14px]">
                  Active from: {activeFromLabel(row, year)}
                </p>
              </LeadCell>
              <PeriodCells
                enrollment={row}
                year={year}
                groups={groups}
                getState={(taken, period) =>
                  stateOf(taken, period, taskOf(taken.serviceId, period.key), today)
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
