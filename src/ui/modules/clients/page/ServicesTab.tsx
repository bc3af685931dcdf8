import { Briefcase, ChevronDown, ChevronRight } from "lucide-react";
import { useMemo, useState } from "react";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import { groupBy } from "@/rules/groupBy";
import { formatMonthKey, generateSchedule, type PeriodDayField } from "@/rules/services/schedule";
import { useClientServiceEnrollments } from "@/ui/data/clientServiceEnrollments";
import { useServices } from "@/ui/data/services";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { Icon } from "@/ui/kit/Icon";
import { formatAmount, formatNumber } from "@/ui/kit/numbers";
import { SectionCard } from "@/ui/kit/SectionCard";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { VirtualRows } from "@/ui/kit/tables/VirtualRows";
import { compareNames } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { QueryState } from "@/ui/records/QueryState";
import { FirstServiceMonthDialog } from "./FirstServiceMonthDialog";
import { useUpdateClientServices } from "./useUpdateClientServices";

const FILTERS = [
  { id: "enabled", label: "Enabled" },
  { id: "all", label: "All" },
];

const HEAD_COLS = [
  { label: "Compliance", width: 96 },
  { label: "Service" },
  { label: "Frequency", width: "12%" },
  { label: "Start from", width: "12%" },
  { label: "Start", width: "9%" },
  { label: "Target", width: "9%" },
  { label: "End", width: "9%" },
  { label: "Amount", width: 108 },
];

interface Category {
  name: string;
  services: ClientServiceEnrollment[];
}
/** A row is a category, or a service of an expanded category. */
type Row = { id: string } & (
  | { category: Category; service?: never }
  | { service: ClientServiceEnrollment; category?: never }
);

const isRecurring = ({ frequency = "-" }: ClientServiceEnrollment) => frequency !== "-";

/** Sorts the categories and their services by name. */
function groupByCategory(services: readonly ClientServiceEnrollment[]): Category[] {
  return [...groupBy(services, ({ category }) => category || "Uncategorized")]
    .map(([name, categoryServices]) => ({
      name,
      services: categoryServices.sort((one, other) => compareNames(one.serviceName, other.serviceName)),
    }))
    .sort((one, other) => compareNames(one.name, other.name));
}

const buildRows = (categories: readonly Category[], expandedCategories: ReadonlySet<string>): Row[] =>
  categories.flatMap((category) => [
    { id: `category ${category.name}`, category },
    ...(expandedCategories.has(category.name)
      ? category.services.map((service) => ({ id: service.serviceId, service }))
      : []),
  ]);

/** Shows which services of the firm the client uses, and from which month. */
export function ServicesTab({ clientId }: { clientId: string }) {
  const query = useClientServiceEnrollments(clientId);
  const today = useToday();
  const { updateServices, isEnabled } = useUpdateClientServices(clientId);
  const [filter, setFilter] = useState("enabled");
  const [search, setSearch] = useState("");
  const [expandedCategories, setExpandedCategories] = useState<ReadonlySet<string>>(new Set());
  const [servicesToStart, setServicesToStart] = useState<ClientServiceEnrollment[]>();

  const dueTimings = new Map(useServices().data?.map(({ id, dueTiming }) => [id, dueTiming]));
  /** Such as "Day 7", or "31 Jul" for a yearly service. */
  function formatDay({ serviceId, ...service }: ClientServiceEnrollment, field: PeriodDayField) {
    const day = service[field];
    if (day === undefined) return "—";
    // The month depends on the due timing, which is only stored with the service.
    if (service.frequency !== "Yearly" || !dueTimings.has(serviceId)) return `Day ${day}`;
    const schedule = { frequency: service.frequency, dueTiming: dueTimings.get(serviceId), startDay: day };
    return formatDateOnly(generateSchedule(schedule, today)[0].startDate).slice(0, 6);
  }

  const categories = useMemo(() => {
    const searchText = search.trim().toLowerCase();
    return groupByCategory(
      (query.data ?? []).filter(
        ({ enabled, serviceName }) =>
          (enabled || filter === "all") && serviceName.toLowerCase().includes(searchText),
      ),
    );
  }, [query.data, filter, search]);

  function toggleCategory(category: string) {
    const expanded = new Set(expandedCategories);
    if (!expanded.delete(category)) expanded.add(category);
    setExpandedCategories(expanded);
  }

  /** Opens the dialog for the first month of recurring services. Other services are enabled immediately. */
  function askForFirstMonth(services: readonly ClientServiceEnrollment[]) {
    const [recurring, others] = [
      services.filter(isRecurring),
      services.filter((service) => !isRecurring(service)),
    ];
    if (others.length > 0) updateServices(others, true);
    if (recurring.length > 0) setServicesToStart(recurring);
  }

  const handleToggle = (services: readonly ClientServiceEnrollment[], enabled: boolean) => {
    const servicesToChange = services.filter((service) => isEnabled(service) !== enabled);
    return enabled ? askForFirstMonth(servicesToChange) : updateServices(servicesToChange, false);
  };

  const renderCells = ({ category, service }: Row) =>
    category ? (
      <>
        <td>
          <ToggleSwitch
            size="sm"
            className="block"
            aria-label={`All of ${category.name}`}
            checked={category.services.some(isEnabled)}
            onCheckedChange={(on) => handleToggle(category.services, on)}
          />
        </td>
        <td colSpan={HEAD_COLS.length - 1}>
          <button
            type="button"
            aria-expanded={expandedCategories.has(category.name)}
            onClick={() => toggleCategory(category.name)}
            className="flex w-full items-center gap-2 text-left font-semibold text-primary"
          >
            <Icon
              icon={expandedCategories.has(category.name) ? ChevronDown : ChevronRight}
              size={15}
              color="faint"
            />
            <span className="truncate">{category.name}</span>
            <Badge>{formatNumber(category.services.length)}</Badge>
          </button>
        </td>
      </>
    ) : (
      <>
        <td>
          <ToggleSwitch
            size="sm"
            className="block"
            aria-label={service.serviceName}
            checked={isEnabled(service)}
            onCheckedChange={(on) => handleToggle([service], on)}
          />
        </td>
        <td className="truncate text-primary">
          {/* Aligned with the name of the category. */}
          <span className="pl-5.75">{service.serviceName}</span>
        </td>
        <td>{isRecurring(service) ? service.frequency : "—"}</td>
        <td>
          {service.enabled && isRecurring(service) ? (
            <Button
              variant="link"
              size="sm"
              className="-mx-2.5"
              title="Change the first month this client's filings are handled"
              onClick={() => askForFirstMonth([service])}
            >
              {service.activeFrom ? formatMonthKey(service.activeFrom) : "All periods"}
            </Button>
          ) : (
            "—"
          )}
        </td>
        <td>{formatDay(service, "startDay")}</td>
        <td>{formatDay(service, "targetDueDay")}</td>
        <td>{formatDay(service, "endDay")}</td>
        <td className="text-right font-mono text-small tracking-[-0.02em]">
          {formatAmount(service.fee || null)}
        </td>
      </>
    );

  return (
    <SectionCard
      icon={Briefcase}
      hue="blue"
      title="Services"
      count={query.data?.filter(({ enabled }) => enabled).length}
      // Otherwise, the card would shrink to the height of the screen.
      className="shrink-0"
      actions={
        <>
          <SearchField placeholder="Search service…" value={search} onChange={setSearch} width={240} />
          <SegmentedTabs
            variant="pill"
            aria-label="Services"
            items={FILTERS}
            value={filter}
            onValueChange={setFilter}
          />
        </>
      }
    >
      {categories.length > 0 ? (
        <table className="w-full table-fixed border-separate border-spacing-0">
          <thead>
            <tr>
              {HEAD_COLS.map(({ label, width }) => (
                <th
                  key={label}
                  className="-top-3 short:-top-2 sticky z-2 h-9.5 border-faint border-y bg-tint px-2 text-left font-semibold text-[11.5px] text-subtle first:pl-4 last:pr-4 last:text-right"
                  style={{ width }}
                >
                  {label}
                </th>
              ))}
            </tr>
          </thead>
          <VirtualRows
            rows={buildRows(categories, expandedCategories)}
            headerRowCount={1}
            className="*:*:h-11 *:*:border-faintest *:*:border-b *:*:px-2 *:*:first:pl-4 *:*:last:pr-4"
          >
            {renderCells}
          </VirtualRows>
        </table>
      ) : (
        <QueryState query={query} noun="services">
          <EmptyState
            icon={Briefcase}
            title="No services enabled"
            description="Enable services for this client to see them here."
          />
        </QueryState>
      )}
      {servicesToStart && (
        <FirstServiceMonthDialog
          services={servicesToStart}
          onSave={(month, originalMonth) => updateServices(servicesToStart, true, month, originalMonth)}
          onClose={() => setServicesToStart(undefined)}
        />
      )}
    </SectionCard>
  );
}
