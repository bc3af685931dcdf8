import { useCallback, useMemo, useState } from "react";
import { isOpcCtx } from "@/rules/secretarial/common/context";
import { meetFy } from "@/rules/secretarial/common/dates";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { boardMeetingChecks } from "@/rules/secretarial/meetings/boardMeetings";
import { MEETING_TYPES } from "@/rules/secretarial/registers/meetings";
import { Button } from "@/ui/kit/Button";
import { Select } from "@/ui/kit/fields/Select";
import { Note } from "@/ui/modules/secretarial/panels/PageSection";
import { CheckList } from "@/ui/modules/secretarial/register/CheckList";
import { RegisterPage, type RegisterPageProps } from "@/ui/modules/secretarial/register/RegisterPage";
import { SerialNumberSetting } from "./SerialNumberSetting";

const ALL = "__all__";

const financialYearOf = (meeting: RegisterEntry) => str(meeting.fy) || meetFy(meeting);

/** Lists the types and financial years of a company's meetings, the latest year first. */
function listFilterOptions(ctx: RulesContext) {
  const entries = ctx.all("meetings");
  const types = new Set(entries.map(({ type }) => type));
  const years = new Set(entries.map(financialYearOf).filter(Boolean));
  return { types: MEETING_TYPES.filter((type) => types.has(type)), years: [...years].sort().reverse() };
}

interface FilterSelectProps {
  label: string;
  options: readonly string[];
  value: string;
  onChange: (value: string) => void;
}

const FilterSelect = ({ label, options, value, onChange }: FilterSelectProps) => (
  <div className="flex items-center gap-2 text-small text-subtle">
    {label}
    <span className="w-44">
      <Select
        aria-label={label}
        options={[
          { value: ALL, label: "All" },
          ...options.map((option) => ({ value: option, label: option })),
        ]}
        value={value}
        onValueChange={onChange}
      />
    </span>
  </div>
);

/** The register of meetings, with the setting for their serial numbers and the checks of the board meetings. */
export function MeetingsPage({ book, ...pageProps }: RegisterPageProps) {
  const { ctx } = book;
  const [selectedType, setSelectedType] = useState(ALL);
  const [selectedYear, setSelectedYear] = useState(ALL);
  const { types, years } = useMemo(() => listFilterOptions(ctx), [ctx]);
  // If the last meeting with the selected type or year is deleted, the filter shows all meetings again.
  const type = types.includes(selectedType) ? selectedType : ALL;
  const year = years.includes(selectedYear) ? selectedYear : ALL;
  const matchesFilters = useCallback(
    (meeting: RegisterEntry) =>
      (type === ALL || meeting.type === type) && (year === ALL || financialYearOf(meeting) === year),
    [type, year],
  );

  const entries = ctx.all("meetings");
  const checks = boardMeetingChecks(ctx);
  const boardMeetingCount = entries.filter((meeting) => meeting.type === "Board Meeting").length;
  const isSmallOrOpc = isOpcCtx(ctx) || ctx.company.small === "Yes";
  return (
    <RegisterPage
      {...pageProps}
      book={book}
      rowFilter={matchesFilters}
      pre={
        <>
          <SerialNumberSetting company={pageProps.company} />
          <Note>
            Board meetings feed the approval-date checks on allotments and transfers; AGMs set the AOC-4,
            MGT-7/7A and ADT-1 deadlines in Annual Filings.{" "}
            {isSmallOrOpc
              ? "As a small company / OPC, at least 2 board meetings are needed in each calendar year, one in each half, at least 90 days apart."
              : "At least 4 board meetings are needed in each calendar year, with no gap of more than 120 days."}{" "}
            {`${boardMeetingCount} board meeting${boardMeetingCount === 1 ? "" : "s"} recorded.`}
          </Note>
          {checks.length > 0 && (
            // A company can have many findings. With the limited height, the register below stays visible.
            <section
              aria-label="Checks"
              // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
              tabIndex={0}
              className="max-h-50 shrink-0 overflow-y-auto rounded-control pt-px short:max-h-25"
            >
              <CheckList checks={checks} />
            </section>
          )}
          {entries.length > 0 && (
            <div className="flex shrink-0 flex-wrap items-center gap-x-5 gap-y-2">
              <FilterSelect label="Type of meeting" options={types} value={type} onChange={setSelectedType} />
              <FilterSelect label="Financial year" options={years} value={year} onChange={setSelectedYear} />
              <span className="text-small text-subtle">
                {`Showing ${entries.filter(matchesFilters).length} of ${entries.length}`}
              </span>
              {(type !== ALL || year !== ALL) && (
                <Button
                  size="sm"
                  variant="ghost"
                  onClick={() => {
                    setSelectedType(ALL);
                    setSelectedYear(ALL);
                  }}
                >
                  Clear filters
                </Button>
              )}
            </div>
          )}
        </>
      }
    />
  );
}
