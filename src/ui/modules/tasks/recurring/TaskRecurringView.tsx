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
import { OwnPeriodsNote } from "@/ui/modules/tasks/OwnTasksNote";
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
const CARDS = [
  { id: "all", label: "Total", tone: "brand", icon: Layers },
  { id: "Monthly", label: "Monthly", tone: "success", icon: CalendarDays },
  { id: "Quarterly", label: "Quarterly", tone: "warning", icon: CalendarRange },
  { id: "Half Yearly", label: "Half-Year", tone: "neutral", icon: CalendarRange },
  { id: "Yearly", label: "Yearly", tone: "brand", icon: Repeat },
] as const;

/** A service with the name of the client who takes it. */
interface ClientService extends RecurringEnrollment {
  clientName: string;
}

/** The recurring services of all clients, by client. Nothing until all that their states follow from is there. */
function useRecurringWork() {
  const clients = useClients();
  const services = useServices();
  const tasks = useTasks();
  const enrollments = useAllClientServiceEnrollments();
  const missing = [clients, services, tasks, enrollments].find(({ data }) => data === undefined);

  const taken = useMemo((): ClientService[] => {
    if (!clients.data || !services.data || !enrollments.data) return [];
    const byClient = enrollments.data.byClientId;
    const all = clients.data.flatMap(({ id: clientId, businessName: clientName }) =>
      (byClient.get(clientId)?.enabled ?? []).map((service) => ({ ...service, clientId, clientName })),
    );
    return recurringEnrollments(withDueTimings(all, services.data));
  }, [clients.data, services.data, enrollments.data]);
  const byPeriod = useMemo(() => tasksByPeriod(tasks.data ?? []), [tasks.data]);

  return { query: missing ?? enrollments, taken: missing ? [] : taken, byPeriod, clients, enrollments };
}

const openClient = ({ clientId, clientName }: ClientService) =>
  useShellStore.getState().openView({ kind: "clientDetail", clientId, initialTab: "recurring" }, clientName);

const ClientLink = ({ service }: { service: ClientService }) => (
  <button
    type="button"
    className="block max-w-full truncate font-semibold text-primary hover:text-brand hover:underline"
    onClick={() => openClient(service)}
  >
    {service.clientName}
  </button>
);

const COLUMNS: TableColumn<ClientService>[] = [
  nameColumn("Client", (service) => <ClientLink service={service} />),
  textColumn("Service", ({ serviceName }) => serviceName),
  textColumn("Category", ({ category }) => category),
  textColumn("Frequency", ({ frequency }) => frequency),
];

/** The recurring work of the whole firm: every client's services against the periods of a year. */
export function TaskRecurringView() {
  const { query, taken, byPeriod, clients, enrollments } = useRecurringWork();
  const today = useToday();
  const [year, setYear] = useStateWithDefault(financialYearOf(today));
  const [category, setCategory] = useState(ALL_CATEGORIES);
  const [cadence, setCadence] = useState<CadenceFilter>("all");
  const [layout, setLayout] = useState("grid");
  const [search, setSearch] = useState("");
  const [opened, setOpened] = useState<{ service: ClientService; period: ClientPeriod }>();

  const sought = useDeferredValue(search).trim().toLowerCase();
  const { groups, rows } = useMemo(() => {
    const found = taken.filter(
      (service) =>
        (category === ALL_CATEGORIES || service.category === category) &&
        `${service.clientName} ${service.serviceName}`.toLowerCase().includes(sought),
    );
    return buildCadenceData(found, year, cadence);
  }, [taken, category, sought, year, cadence]);

  const drawRow = useCallback(
    (service: ClientService) => (
      <>
        <LeadCell>
          <ClientLink service={service} />
        </LeadCell>
        <LeadCell>
          <p className="truncate">{service.serviceName}</p>
        </LeadCell>
        <PeriodCells
          enrollment={service}
          year={year}
          groups={groups}
          getState={(taken, period) => {
            const task = byPeriod.get(periodTaskKey({ ...taken, periodKey: period.key }));
            return workState(taken, period, task, today);
          }}
          onOpen={(period) => setOpened({ service, period })}
        />
      </>
    ),
    [year, groups, byPeriod, today],
  );

  const failures = enrollments.data?.failures.size ?? 0;
  /** Nobody's services could be read: that there are none isn't said. */
  const isUnknown = taken.length === 0 && failures > 0;
  const clientCount = clients.data?.length ?? 0;
  const readCount = (enrollments.data?.byClientId.size ?? clientCount) + failures;

  return (
    <>
      <CategoryPills value={category} onValueChange={setCategory} />
      {failures > 0 && (
        <div
          role="alert"
          className="flex shrink-0 items-center gap-2.5 rounded-card border border-danger-tint bg-danger-tint px-3.5 py-2 text-danger"
        >
          <Icon icon={TriangleAlert} size={16} />
          <p className="min-w-0 flex-1">
            Couldn't load services for {failures} of {pluralize(clientCount, "client")} — the schedule below
            is incomplete.
          </p>
          <Button size="sm" disabled={enrollments.isFetching} onClick={() => enrollments.refetch()}>
            Try again
          </Button>
        </div>
      )}
      <StatCardStrip
        items={CARDS.map(({ id, ...card }) => ({
          ...card,
          value:
            query.data && !isUnknown
              ? taken.filter(({ frequency }) => id === "all" || frequency === id).length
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
      <OwnPeriodsNote />
      {enrollments.isFetching && readCount < clientCount && (
        <p role="status" className="shrink-0 text-faint text-small">
          Loading the services of {pluralize(clientCount, "client")}: {formatNumber(readCount)} are there…
        </p>
      )}
      <QueryState query={query} noun="recurring services">
        {layout === "list" ? (
          <DataTable
            filterKey={`${category} ${cadence} ${sought}`}
            columns={COLUMNS}
            data={rows}
            fillHeight
          />
        ) : (
          <div className="flex min-h-60 flex-col short:min-h-50">
            <PeriodMatrixGrid leadColumns={LEAD_COLUMNS} groups={groups} rows={rows}>
              {drawRow}
            </PeriodMatrixGrid>
          </div>
        )}
      </QueryState>
      {opened && (
        <CompliancePeriodDialog
          clientId={opened.service.clientId}
          clientName={opened.service.clientName}
          period={opened.period}
          task={byPeriod.get(periodTaskKey({ ...opened.service, ...opened.period }))}
          onClose={() => setOpened(undefined)}
        />
      )}
    </>
  );
}
