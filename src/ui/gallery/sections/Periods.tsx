import { Repeat } from "lucide-react";
import { useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { DateRangeFilter } from "@/ui/kit/fields/DateRangeFilter";
import { FyRangeSwitcher } from "@/ui/kit/fields/FyRangeSwitcher";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { SectionCard } from "@/ui/kit/SectionCard";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import {
  Cell,
  type CellBadge,
  LeadCell,
  type PeriodGroup,
  PeriodMatrixGrid,
} from "@/ui/kit/tables/PeriodMatrixGrid";

const months = ["Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec", "Jan", "Feb", "Mar"];
const groups: PeriodGroup[] = [
  {
    label: "Monthly",
    tone: "brand",
    columns: months.map((month) => ({ key: month, label: `${month} 2026` })),
  },
  {
    label: "Quarterly",
    tone: "warning",
    columns: ["Q1 (Apr-Jun 2026)", "Q2 (Jul-Sep 2026)", "Q3 (Oct-Dec 2026)", "Q4 (Jan-Mar 2027)"].map(
      (label) => ({ key: label, label, width: 190 }),
    ),
  },
];
const periods = groups.flatMap((group) => group.columns);

const cellBadges: CellBadge[] = [
  { label: "FILED", tone: "success" },
  { label: "NOT FILED", tone: "danger" },
  { label: "+ TRIGGER", tone: "warning" },
  { label: "SCHEDULED" },
  { label: "N/A", tone: "neutral" },
];
const cadences = ["All", "Monthly", "Quarterly", "Half-Yearly", "Yearly"].map((label) => ({
  id: label,
  label,
}));
const services = ["GSTR-1 Return", "GSTR-3B Return", "TDS Payment", "PF & ESI Return", "Salary Processing"];

const createRows = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    id: String(index),
    service: services[index % services.length],
    badges: periods.map((_, columnIndex) =>
      columnIndex < 12 ? cellBadges[(index * 3 + columnIndex) % cellBadges.length] : undefined,
    ),
  }));
const fewRows = createRows(5);
const manyRows = createRows(20_000);

/** The controls for financial years and dates, and the table with a column for each period. */
export function Periods() {
  const [year, setYear] = useState(2026);
  const [from, setFrom] = useState("2026-04-01");
  const [to, setTo] = useState("");
  const [amount, setAmount] = useState(0);
  const [cadence, setCadence] = useState("All");
  const [picked, setPicked] = useState("nothing");
  const formatFinancialYear = (startYear: number) => `FY ${startYear}-${String(startYear + 1).slice(-2)}`;

  return (
    <>
      <Example title="Financial year: any, the last one, disabled">
        <FyRangeSwitcher
          label={formatFinancialYear(year)}
          onPrev={() => setYear(year - 1)}
          onNext={() => setYear(year + 1)}
        />
        <FyRangeSwitcher label={formatFinancialYear(2026)} onPrev={() => {}} onNext={() => {}} disableNext />
        <FyRangeSwitcher
          label={formatFinancialYear(2026)}
          onPrev={() => {}}
          onNext={() => {}}
          disablePrev
          disableNext
        />
      </Example>
      <Example title={`20,000 services in a financial year; picked: ${picked}`}>
        <SectionCard
          icon={Repeat}
          title="Recurring Services"
          count={manyRows.length}
          className="h-150 w-full"
          actions={
            <>
              <SegmentedTabs
                items={cadences}
                value={cadence}
                onValueChange={setCadence}
                variant="pill"
                scrollable={false}
              />
              <Button variant="primary">Trigger all due this month (3)</Button>
              <FyRangeSwitcher
                label={formatFinancialYear(year)}
                onPrev={() => setYear(year - 1)}
                onNext={() => setYear(year + 1)}
              />
            </>
          }
        >
          <PeriodMatrixGrid leadColumns={[{ label: "Service", width: 320 }]} groups={groups} rows={manyRows}>
            {({ id, service, badges }) => (
              <>
                <LeadCell>
                  <p className="font-semibold text-primary">
                    {service} {id}
                  </p>
                  <p className="mt-px mb-[3px] flex gap-1">
                    <Badge variant="info">GST</Badge>
                    <Badge variant="info">MONTHLY</Badge>
                  </p>
                  <p className="text-[11px] text-faint leading-[14px]">Active from: Apr 2026</p>
                </LeadCell>
                {periods.map(({ key, label }, column) => (
                  <Cell
                    key={key}
                    badge={badges[column]}
                    onClick={
                      badges[column]?.label === "N/A"
                        ? undefined
                        : () => setPicked(`${service} ${id}, ${label}`)
                    }
                  />
                ))}
              </>
            )}
          </PeriodMatrixGrid>
        </SectionCard>
      </Example>
      <Example title={`Dates and amounts; the amount is ${amount}`}>
        <DateRangeFilter from={from} to={to} onFromChange={setFrom} onToChange={setTo} />
        <div className="w-40">
          <NumberInput
            mono
            aria-label="Amount"
            placeholder="0.00"
            step="any"
            value={amount}
            onValueChange={setAmount}
          />
        </div>
        <Button onClick={() => setAmount(100)}>Set 100</Button>
        <Button onClick={() => setAmount(0)}>Set 0</Button>
      </Example>
      <Example title="Two lead columns">
        <div className="w-200">
          <PeriodMatrixGrid
            leadColumns={[
              { label: "Client", width: 230 },
              { label: "Service", width: 220 },
            ]}
            groups={groups}
            rows={fewRows}
          >
            {({ service, badges }) => (
              <>
                <LeadCell>Aarohan Textiles Private Limited</LeadCell>
                <LeadCell>{service}</LeadCell>
                {periods.map(({ key }, column) => (
                  <Cell key={key} badge={badges[column]} />
                ))}
              </>
            )}
          </PeriodMatrixGrid>
        </div>
      </Example>
      <Example title="No rows">
        <PeriodMatrixGrid leadColumns={[{ label: "Service", width: 320 }]} groups={[]} rows={[]}>
          {() => null}
        </PeriodMatrixGrid>
      </Example>
    </>
  );
}
