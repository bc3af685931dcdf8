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
import { StartFromDialog } from "./StartFromDialog";
import { useServiceSwitches } from "./useServiceSwitches";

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
/** A category, or one of its services while it is open. */
type Row = { id: string } & (
  | { category: Category; service?: never }
  | { service: ClientServiceEnrollment; category?: never }
);

const isRecurring = ({ frequency = "-" }: ClientServiceEnrollment) => frequency !== "-";

/** Categories and their services by name. */
function groupByCategory(services: readonly ClientServiceEnrollment[]): Category[] {
  return [...groupBy(services, ({ category }) => category || "Uncategorized")]
    .map(([name, own]) => ({
      name,
      services: own.sort((one, other) => compareNames(one.serviceName, other.serviceName)),
    }))
    .sort((one, other) => compareNames(one.name, other.name));
}

const rowsOf = (categories: readonly Category[], open: ReadonlySet<string>): Row[] =>
  categories.flatMap((category) => [
    { id: `category ${category.name}`, category },
    ...(open.has(category.name)
      ? category.services.map((service) => ({ id: service.serviceId, service }))
      : []),
  ]);

/** Which of the firm's services a client takes, and from which month on. */
export function ServicesTab({ clientId }: { clientId: string }) {
  const query = useClientServiceEnrollments(clientId);
  const today = useToday();
  const { change, isOn } = useServiceSwitches(clientId);
  const [filter, setFilter] = useState("enabled");
  const [search, setSearch] = useState("");
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  const [asked, setAsked] = useState<ClientServiceEnrollment[]>();

  const dueTimings = new Map(useServices().data?.map(({ id, dueTiming }) => [id, dueTiming]));
  /** "Day 7" of months that change, "31 Jul" of every year. */
  function dayOf({ serviceId, ...service }: ClientServiceEnrollment, name: PeriodDayField) {
    const day = service[name];
    if (day === undefined) return "—";
    // From which month they count, only the service itself says.
    if (service.frequency !== "Yearly" || !dueTimings.has(serviceId)) return `Day ${day}`;
    const year = { frequency: service.frequency, dueTiming: dueTimings.get(serviceId), startDay: day };
    return formatDateOnly(generateSchedule(year, today)[0].startDate).slice(0, 6);
  }

  const categories = useMemo(() => {
    const wanted = search.trim().toLowerCase();
    return groupByCategory(
      (query.data ?? []).filter(
        ({ enabled, serviceName }) =>
          (enabled || filter === "all") && serviceName.toLowerCase().includes(wanted),
      ),
    );
  }, [query.data, filter, search]);

  function flip(category: string) {
    const next = new Set(open);
    if (!next.delete(category)) next.add(category);
    setOpen(next);
  }

  /** Work that comes back is asked about first; all other is switched on at once. */
  function askStartFrom(chosen: readonly ClientServiceEnrollment[]) {
    const [recurring, others] = [chosen.filter(isRecurring), chosen.filter((one) => !isRecurring(one))];
    if (others.length > 0) change(others, true);
    if (recurring.length > 0) setAsked(recurring);
  }

  const handleToggle = (chosen: readonly ClientServiceEnrollment[], enabled: boolean) => {
    const changed = chosen.filter((service) => isOn(service) !== enabled);
    return enabled ? askStartFrom(changed) : change(changed, false);
  };

  const cellsOf = ({ category, service }: Row) =>
    category ? (
      <>
        <td>
          <ToggleSwitch
            size="sm"
            className="block"
            aria-label={`All of ${category.name}`}
            checked={category.services.some(isOn)}
            onCheckedChange={(on) => handleToggle(category.services, on)}
          />
        </td>
        <td colSpan={HEAD_COLS.length - 1}>
          <button
            type="button"
            aria-expanded={open.has(category.name)}
            onClick={() => flip(category.name)}
            className="flex w-full items-center gap-2 text-left font-semibold text-primary"
          >
            <Icon icon={open.has(category.name) ? ChevronDown : ChevronRight} size={15} color="faint" />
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
            checked={isOn(service)}
            onCheckedChange={(on) => handleToggle([service], on)}
          />
        </td>
        <td className="truncate text-primary">
          {/* Below its category's name. */}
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
              onClick={() => askStartFrom([service])}
            >
              {service.activeFrom ? formatMonthKey(service.activeFrom) : "All periods"}
            </Button>
          ) : (
            "—"
          )}
        </td>
        <td>{dayOf(service, "startDay")}</td>
        <td>{dayOf(service, "targetDueDay")}</td>
        <td>{dayOf(service, "endDay")}</td>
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
      // Else a long list is squeezed into the screen.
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
            rows={rowsOf(categories, open)}
            headerRowCount={1}
            className="*:*:h-11 *:*:border-faintest *:*:border-b *:*:px-2 *:*:first:pl-4 *:*:last:pr-4"
          >
            {cellsOf}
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
      {asked && (
        <StartFromDialog
          services={asked}
          onSave={(month, startRead) => change(asked, true, month, startRead)}
          onClose={() => setAsked(undefined)}
        />
      )}
    </SectionCard>
  );
}
