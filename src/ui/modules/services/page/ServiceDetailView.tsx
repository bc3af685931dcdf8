import {
  Briefcase,
  CalendarClock,
  IndianRupee,
  ListTree,
  Pencil,
  ReceiptIndianRupee,
  Repeat,
  Tag,
  Timer,
} from "lucide-react";
import type { Service } from "@/contract/services";
import { generateSchedule } from "@/rules/services/schedule";
import { useServiceDetail, useServiceSchedule } from "@/ui/data/services";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { InfoCard } from "@/ui/kit/InfoCard";
import { InfoRow } from "@/ui/kit/InfoRow";
import { formatAmount } from "@/ui/kit/numbers";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SectionCard } from "@/ui/kit/SectionCard";
import { useToday } from "@/ui/kit/useToday";
import { ScheduleTable } from "@/ui/modules/services/ScheduleTable";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";

const formatYesNo = (value: boolean) => (value ? "Yes" : "No");
/** An amount of 0 means that none is set. */
const formatOptionalAmount = (rupees: number | undefined) => rupees && formatAmount(rupees);

export function ServiceDetailView({ serviceId }: { serviceId: string }) {
  const query = useServiceDetail(serviceId);
  return (
    <LoadedRecord query={query} noun="service">
      {(service) => (
        <>
          <ServiceHeader service={service} />
          <ScreenBody isScrollableByKeys>
            <div className="grid shrink-0 grid-cols-[repeat(auto-fit,minmax(min(420px,100%),1fr))] gap-4">
              <InfoCard icon={Briefcase} hue="pink" title="Basic Information">
                <InfoRow label="Service Name" value={service.name} />
                <InfoRow label="Category" value={service.category} />
                <InfoRow label="Frequency" value={service.frequency} />
                <InfoRow label="Recurring" value={formatYesNo(service.isRecurring)} />
                <InfoRow label="Due Timing" value={service.dueTiming} />
                <InfoRow label="Difficulty" hint="Task complexity for staffing." value={service.difficulty} />
                <InfoRow label="Description" value={service.description} />
              </InfoCard>
              <InfoCard icon={ReceiptIndianRupee} hue="green" title="Commercial & Tax">
                <InfoRow label="Professional Fee" value={formatOptionalAmount(service.fee)} mono />
                <InfoRow label="Tax Rate" value={service.taxRate} />
                <InfoRow label="SAC Code" value={service.sacCode} mono />
                <InfoRow label="Max OOP Budget" value={formatOptionalAmount(service.maxBudget)} mono />
                <InfoRow label="TAT Days" value={service.tatDays} mono />
                <InfoRow label="TAT Hours" value={service.tatHours} mono />
              </InfoCard>
            </div>
            {service.isRecurring && <ScheduleCard service={service} />}
          </ScreenBody>
        </>
      )}
    </LoadedRecord>
  );
}

function ServiceHeader({ service }: { service: Service }) {
  useTabTitle(service.name);
  const { goBack, label } = useBack();
  const editService = () =>
    useShellStore.getState().openView({ kind: "serviceAdd", serviceId: service.id }, `Edit ${service.name}`);

  return (
    <DetailHeader
      title={service.name}
      onBack={goBack}
      backLabel={label}
      leading={<IconTile icon={Briefcase} hue="pink" size={56} />}
      chips={
        <>
          <Badge variant={service.status === "Active" ? "success" : "neutral"}>{service.status}</Badge>
          {service.isRecurring && <Badge variant="info">Recurring</Badge>}
        </>
      }
      meta={[
        { icon: Tag, hue: "purple", label: "Category", value: service.category },
        { icon: CalendarClock, hue: "blue", label: "Frequency", value: service.frequency },
        { icon: Repeat, hue: "teal", label: "Recurring", value: formatYesNo(service.isRecurring) },
        {
          icon: IndianRupee,
          hue: "green",
          label: "Professional Fee",
          value: formatOptionalAmount(service.fee),
        },
        { icon: Timer, hue: "orange", label: "TAT Days", value: service.tatDays },
        { icon: ListTree, hue: "pink", label: "Sub Tasks", value: String(service.subTaskCount) },
      ]}
      actions={
        <Button onClick={editService}>
          <Icon icon={Pencil} size={13} />
          Edit
        </Button>
      }
    />
  );
}

const HEADERS = { startDay: "Start Day", targetDueDay: "Target Day", endDay: "End Day (Due)" };

function ScheduleCard({ service }: { service: Service }) {
  const overridesQuery = useServiceSchedule(service.id);
  const { frequency, dueTiming } = service;
  const overrides = new Map(overridesQuery.data?.map((override) => [override.periodKey, override]));
  const periods = generateSchedule(service, useToday(), overrides);

  return (
    <SectionCard
      icon={CalendarClock}
      hue="blue"
      title="Recurring Schedule"
      className="shrink-0"
      actions={
        <>
          <Badge variant="info">
            {frequency === "-" ? "" : frequency} · {periods.length} periods
          </Badge>
          {dueTiming && <Badge>{dueTiming.toLowerCase()}</Badge>}
        </>
      }
    >
      <QueryState query={overridesQuery} noun="the schedule">
        <ScheduleTable
          periods={periods}
          dueTiming={dueTiming}
          headers={HEADERS}
          highlightsCurrent
          renderDay={(period, name) => (
            <span className="w-12 text-primary">{period[name] ? `${period[name]} Day` : "—"}</span>
          )}
        />
      </QueryState>
    </SectionCard>
  );
}
