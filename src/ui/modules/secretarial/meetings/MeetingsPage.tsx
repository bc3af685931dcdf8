import { useCallback, useMemo, useState } from "react";
import { isOpcCtx } from "@/rules/secretarial/common/context";
import { meetFy } from "@/rules/secretarial/common/dates";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { boardMeetingChecks } from "@/rules/secretarial/meetings/boardMeetings";
import { MEETING_TYPES } from "@/rules/secretarial/registers/meetings";
import { Button } from "@/ui/kit/Button";
import { Select } from "@/ui/kit/fields/Select";
import { Note } from "@/ui/modules/secretarial/panels/Part";
import { CheckList } from "@/ui/modules/secretarial/register/CheckList";
import { RegisterPage, type RegisterPageProps } from "@/ui/modules/secretarial/register/RegisterPage";
import { SerialNumbering } from "./SerialNumbering";

const ALL = "__all__";

const yearOf = (meeting: RegisterEntry) => str(meeting.fy) || meetFy(meeting);

/** The types and years that a company's meetings have, the latest year first. */
function choicesIn(ctx: RulesContext) {
  const entries = ctx.all("meetings");
  const types = new Set(entries.map(({ type }) => type));
  const years = new Set(entries.map(yearOf).filter(Boolean));
  return { types: MEETING_TYPES.filter((type) => types.has(type)), years: [...years].sort().reverse() };
}

interface FilterProps {
  label: string;
  options: readonly string[];
  value: string;
  onChange: (value: string) => void;
}

const Filter = ({ label, options, value, onChange }: FilterProps) => (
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

/** The register of meetings, with how they are numbered and whether the board met often enough. */
export function MeetingsPage({ book, ...register }: RegisterPageProps) {
  const { ctx } = book;
  const [chosenType, setType] = useState(ALL);
  const [chosenYear, setYear] = useState(ALL);
  const { types, years } = useMemo(() => choicesIn(ctx), [ctx]);
  // The last meeting of the chosen kind may have gone.
  const type = types.includes(chosenType) ? chosenType : ALL;
  const year = years.includes(chosenYear) ? chosenYear : ALL;
  const isShown = useCallback(
    (meeting: RegisterEntry) =>
      (type === ALL || meeting.type === type) && (year === ALL || yearOf(meeting) === year),
    [type, year],
  );

  const entries = ctx.all("meetings");
  const checks = boardMeetingChecks(ctx);
  const held = entries.filter((meeting) => meeting.type === "Board Meeting").length;
  const isSmall = isOpcCtx(ctx) || ctx.company.small === "Yes";
  return (
    <RegisterPage
      {...register}
      book={book}
      rowFilter={isShown}
      pre={
        <>
          <SerialNumbering company={register.company} />
          <Note>
            Board meetings feed the approval-date checks on allotments and transfers; AGMs set the AOC-4,
            MGT-7/7A and ADT-1 deadlines in Annual Filings.{" "}
            {isSmall
              ? "As a small company / OPC, at least 2 board meetings are needed in each calendar year, one in each half, at least 90 days apart."
              : "At least 4 board meetings are needed in each calendar year, with no gap of more than 120 days."}{" "}
            {`${held} board meeting${held === 1 ? "" : "s"} recorded.`}
          </Note>
          {checks.length > 0 && (
            // However much was missed over the years, the register stays in sight.
            <section
              aria-label="Checks"
              // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
              tabIndex={0}
              className="max-h-50 shrink-0 overflow-y-auto rounded-control pt-px short:max-h-25"
            >
              <CheckList checks={checks} />
            </section>
          )}
          {entries.length > 0 && (
            <div className="flex shrink-0 flex-wrap items-center gap-x-5 gap-y-2">
              <Filter label="Type of meeting" options={types} value={type} onChange={setType} />
              <Filter label="Financial year" options={years} value={year} onChange={setYear} />
              <span className="text-small text-subtle">
                {`Showing ${entries.filter(isShown).length} of ${entries.length}`}
              </span>
              {(type !== ALL || year !== ALL) && (
                <Button
                  size="sm"
                  variant="ghost"
                  onClick={() => {
                    setType(ALL);
                    setYear(ALL);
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
