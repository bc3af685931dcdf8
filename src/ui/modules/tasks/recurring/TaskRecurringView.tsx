import { CalendarDays, CalendarRange, Layers, Repeat, TriangleAlert } from "lucide-react";
import { useCallback, useDeferredValue, useMemo, useState } from "react";
import { financialYearOf } from "@/rules/calendar/financialYear";
import {
  buildCadenceData,
  type CadenceFilter,
  type RecurringEnrollment,
  recurringEnrollments,
  tasksByPeriod,
  workState,
} from "@/rules/services/periodMatrix";
import { periodTaskKey, withDueTimings } from "@/rules/services/schedule";
import { ALL_CATEGORIES } from "@/rules/tasks/categories";
import { useAllClientServiceEnrollments } from "@/ui/data/allClientServiceEnrollments";
import { useClients } from "@/ui/data/clients";
import { useServices } from "@/ui/data/services";
import { useTasks } from "@/ui/data/tasks";
import { Button } from "@/ui/kit/Button";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Icon } from "@/ui/kit/Icon";
import { formatNumber } from "@/ui/kit/numbers";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { LeadCell, PeriodMatrixGrid } from "@/ui/kit/tables/PeriodMatrixGrid";
import { pluralize } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { CadenceTabs } from "@/ui/modules/services/periods/CadenceTabs";
import { CompliancePeriodDialog } from "@/ui/modules/services/periods/CompliancePeriodDialog";
import type { ClientPeriod } from "@/ui/modules/services/periods/clientPeriod";
import { PeriodCells } from "@/ui/modules/services/periods/PeriodCells";
import { CategoryPills } from "@/ui/modules/tasks/CategoryPills";
import { OwnTasksInPeriodsNote } from "@/ui/modules/tasks/OwnTasksNote";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";
import { QueryState } from "@/ui/records/QueryState";

const LAYOUTS = [
  { id: "grid", label: "Grid" },
  { id: "list", label: "List" },
];
const LEAD_COLUMNS = [
  { label: "Client", width: 230 },
  { label: "Service", width: 220 },
];
const STAT_CARDS = [
  { id: "all", label: "Total", tone: "brand", icon: Layers },
  { id: "Monthly", label: "Monthly", tone: "success", icon: CalendarDays },
  { id: "Quarterly", label: "Quarterly", tone: "warning", icon: CalendarRange },
  { id: "Half Yearly", label: "Half-Year", tone: "neutral", icon: CalendarRange },
  { id: "Yearly", label: "Yearly", tone: "brand", icon: Repeat },
] as const;

interface ClientEnrollment extends RecurringEnrollment {
  clientName: string;
}

/** The enrolments of all clients for recurring services. Empty until the data for their status has loaded. */
function useRecurringEnrollments() {
  const clientsQuery = useClients();
  const servicesQuery = useServices();
  const tasksQuery = useTasks();
  const enrollmentsQuery = useAllClientServiceEnrollments();
  const unloadedQuery = [clientsQuery, servicesQuery, tasksQuery, enrollmentsQuery].find(
    ({ data }) => data === undefined,
  );

  const enrollments = useMemo((): ClientEnrollment[] => {
    if (!clientsQuery.data || !servicesQuery.data || !enrollmentsQuery.data) return [];
    const enrollmentsByClient = enrollmentsQuery.data.byClientId;
    const allEnrollments = clientsQuery.data.flatMap(({ id: clientId, businessName: clientName }) =>
      (enrollmentsByClient.get(clientId)?.enabled ?? []).map((enrollment) => ({
        ...enrollment,
        clientId,
        clientName,
      })),
    );
    return recurringEnrollments(withDueTimings(allEnrollments, servicesQuery.data));
  }, [clientsQuery.data, servicesQuery.data, enrollmentsQuery.data]);
  const tasksByPeriodKey = useMemo(() => tasksByPeriod(tasksQuery.data ?? []), [tasksQuery.data]);

  return {
    query: unloadedQuery ?? enrollmentsQuery,
    enrollments: unloadedQuery ? [] : enrollments,
    tasksByPeriodKey,
    clientsQuery,
    enrollmentsQuery,
  };
}

const openClient = ({ clientId, clientName }: ClientEnrollment) =>
  useShellStore.getState().openView({ kind: "clientDetail", clientId, initialTab: "recurring" }, clientName);

const ClientLink = ({ enrollment }: { enrollment: ClientEnrollment }) => (
  <button
    type="button"
    className="block max-w-full truncate font-semibold text-primary hover:text-brand hover:underline"
    onClick={() => openClient(enrollment)}
  >
    {enrollment.clientName}
  </button>
);

const COLUMNS: TableColumn<ClientEnrollment>[] = [
  nameColumn("Client", (enrollment) => <ClientLink enrollment={enrollment} />),
  textColumn("Service", ({ serviceName }) => serviceName),
  textColumn("Category", ({ category }) => category),
  textColumn("Frequency", ({ frequency }) => frequency),
];

/** Shows the status of all clients' recurring services, for each period of a year. */
export function TaskRecurringView() {
  const { query, enrollments, tasksByPeriodKey, clientsQuery, enrollmentsQuery } = useRecurringEnrollments();
  const today = useToday();
  const [year, setYear] = useStateWithDefault(financialYearOf(today));
  const [category, setCategory] = useState(ALL_CATEGORIES);
  const [cadence, setCadence] = useState<CadenceFilter>("all");
  const [layout, setLayout] = useState("grid");
  const [search, setSearch] = useState("");
  const [openedCell, setOpenedCell] = useState<{ enrollment: ClientEnrollment; period: ClientPeriod }>();

  const searchText = useDeferredValue(search).trim().toLowerCase();
  const { groups, rows } = useMemo(() => {
    const matchingEnrollments = enrollments.filter(
      (enrollment) =>
        (category === ALL_CATEGORIES || enrollment.category === category) &&
        `${enrollment.clientName} ${enrollment.serviceName}`.toLowerCase().includes(searchText),
    );
    return buildCadenceData(matchingEnrollments, year, cadence);
  }, [enrollments, category, searchText, year, cadence]);

  const renderRow = useCallback(
    (enrollment: ClientEnrollment) => (
      <>
        <LeadCell>
          <ClientLink enrollment={enrollment} />
        </LeadCell>
        <LeadCell>
          <p className="truncate">{enrollment.serviceName}</p>
        </LeadCell>
        <PeriodCells
          enrollment={enrollment}
          year={year}
          groups={groups}
          getState={(enrollment, period) => {
            const task = tasksByPeriodKey.get(periodTaskKey({ ...enrollment, periodKey: period.key }));
            return workState(enrollment, period, task, today);
          }}
          onOpen={(period) => setOpenedCell({ enrollment, period })}
        />
      </>
    ),
    [year, groups, tasksByPeriodKey, today],
  );

  const failedClientCount = enrollmentsQuery.data?.failures.size ?? 0;
  /** If loading has failed for some clients and the others have no services, "0" could be wrong. */
  const isCountUnknown = enrollments.length === 0 && failedClientCount > 0;
  const clientCount = clientsQuery.data?.length ?? 0;
  const processedCount = (enrollmentsQuery.data?.byClientId.size ?? clientCount) + failedClientCount;

  return (
    <>
      <CategoryPills value={category} onValueChange={setCategory} />
      {failedClientCount > 0 && (
        <div
          role="alert"
          className="flex shrink-0 items-center gap-2.5 rounded-card border border-danger-tint bg-danger-tint px-3.5 py-2 text-danger"
        >
          <Icon icon={TriangleAlert} size={16} />
          <p className="min-w-0 flex-1">
            Couldn't load services for {failedClientCount} of {pluralize(clientCount, "client")} — the
            schedule below is incomplete.
          </p>
          <Button size="sm" disabled={enrollmentsQuery.isFetching} onClick={() => enrollmentsQuery.refetch()}>
            Try again
          </Button>
        </div>
      )}
      <StatCardStrip
        items={STAT_CARDS.map(({ id, ...card }) => ({
          ...card,
          value:
            query.data && !isCountUnknown
              ? enrollments.filter(({ frequency }) => id === "all" || frequency === id).length
              : "—",
          active: cadence === id,
          onClick: () => setCadence(cadence === id ? "all" : id),
        }))}
      />
      <div className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-2">
        <SegmentedTabs
          variant="pill"
          aria-label="Layout"
          items={LAYOUTS}
          value={layout}
          onValueChange={setLayout}
          scrollable={false}
        />
        <SearchField value={search} onChange={setSearch} />
        <div className="ml-auto flex flex-wrap items-center gap-2">
          <CadenceTabs value={cadence} onChange={setCadence} />
          <FinancialYearSwitcher year={year} onChange={setYear} />
        </div>
      </div>
      <OwnTasksInPeriodsNote />
      {enrollmentsQuery.isFetching && processedCount < clientCount && (
        <p role="status" className="shrink-0 text-faint text-small">
          Loading the services of {pluralize(clientCount, "client")}: {formatNumber(processedCount)} done…
        </p>
      )}
      <QueryState query={query} noun="recurring services">
        {layout === "list" ? (
          <DataTable
            filterKey={`${category} ${cadence} ${searchText}`}
            columns={COLUMNS}
            data={rows}
            fillHeight
          />
        ) : (
          <div className="flex min-h-60 flex-col short:min-h-50">
            <PeriodMatrixGrid leadColumns={LEAD_COLUMNS} groups={groups} rows={rows}>
              {renderRow}
            </PeriodMatrixGrid>
          </div>
        )}
      </QueryState>
      {openedCell && (
        <CompliancePeriodDialog
          clientId={openedCell.enrollment.clientId}
          clientName={openedCell.enrollment.clientName}
          period={openedCell.period}
          task={tasksByPeriodKey.get(periodTaskKey({ ...openedCell.enrollment, ...openedCell.period }))}
          onClose={() => setOpenedCell(undefined)}
        />
      )}
    </>
  );
}
