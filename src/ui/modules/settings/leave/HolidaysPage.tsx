import { Calendar } from "lucide-react";
import { useState } from "react";
import type { Holiday } from "@/contract/constants/settings";
import { useHolidays } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly, formatDayOfMonth, formatShortWeekday } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Input } from "@/ui/kit/fields/Input";
import { HUES, type HueName } from "@/ui/kit/hues";
import { pluralize } from "@/ui/kit/text";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { RemoveButton } from "@/ui/modules/settings/RemoveButton";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { useSettingsPageHeading } from "@/ui/modules/settings/settingsPages";
import { getDraft } from "@/ui/navigation/useDraft";
import { fieldsFromDefaults } from "@/ui/records/fieldsFor";
import { QueryState } from "@/ui/records/QueryState";
import { useDraftForm } from "@/ui/records/useRecordForm";
import { reportIncompleteInput } from "@/ui/records/useSaving";

const TILE_HUES: HueName[] = ["pink", "blue", "orange", "purple", "teal"];

const addHoliday = (holiday: Holiday) =>
  changeSettingOrShowError("holidays", (holidays) =>
    holidays.some(({ date }) => date === holiday.date)
      ? holidays
      : [...holidays, holiday].sort((one, other) => one.date.localeCompare(other.date)),
  );

export function HolidaysPage() {
  const query = useHolidays();
  const { title } = useSettingsPageHeading("holidays");
  const holidays = query.data ?? [];
  return (
    <QueryState query={query} noun="holidays">
      <SettingsCard
        title={title}
        subtitle={pluralize(holidays.length, "holiday")}
        icon={Calendar}
        hue="pink"
        actions={<AddHolidayForm />}
      >
        {holidays.length === 0 && <EmptyState icon={Calendar} hue="pink" title="No holidays configured" />}
        <ul>
          {holidays.map(({ date, name }, index) => (
            <SettingsRow
              key={date}
              leading={<DateTile date={date} hue={TILE_HUES[index % TILE_HUES.length]} />}
              title={name}
              subtitle={`${formatDateOnly(date)} · ${formatShortWeekday(date)}`}
              trailing={
                <RemoveButton
                  title={`Remove ${name}`}
                  onClick={() =>
                    changeSettingOrShowError("holidays", (stored) =>
                      stored.filter((holiday) => holiday.date !== date),
                    )
                  }
                />
              }
            />
          ))}
        </ul>
      </SettingsCard>
    </QueryState>
  );
}

function DateTile({ date, hue }: { date: string; hue: HueName }) {
  const [month, day] = formatDayOfMonth(date).split(" ");
  return (
    <span
      aria-hidden
      className={cn("grid size-10 shrink-0 place-content-center rounded-tile text-center", HUES[hue].soft)}
    >
      <b className="text-heading leading-4">{day}</b>
      <span className="font-semibold text-micro uppercase leading-3">{month}</span>
    </span>
  );
}

const holidayFields = fieldsFromDefaults<Holiday>({ date: "", name: "" });
const DRAFT_KEY = "setting holidays";

/** A button that is replaced by two fields when the user clicks it. */
function AddHolidayForm() {
  const form = useDraftForm(holidayFields, DRAFT_KEY);
  const { date, name } = form.values;
  const [isAdding, setIsAdding] = useState(form.isChanged);
  const close = () => {
    form.discard();
    setIsAdding(false);
  };
  async function save() {
    close();
    if ((await addHoliday({ date, name: name.trim() })) || getDraft(DRAFT_KEY)) return;
    // Saving has failed, so the fields open again with their values.
    form.set({ date, name });
    setIsAdding(true);
  }
  if (!isAdding) {
    return (
      <Button variant="primary" onClick={() => setIsAdding(true)}>
        + Add Holiday
      </Button>
    );
  }
  return (
    <form
      noValidate
      className="flex items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        if (!reportIncompleteInput() && date && name.trim()) save();
      }}
    >
      <Input
        type="date"
        aria-label="Date"
        className="w-36!"
        value={date}
        onChange={(event) => form.set({ date: event.target.value })}
      />
      <Input
        autoFocus
        aria-label="Holiday name"
        placeholder="Holiday name"
        value={name}
        onChange={(event) => form.set({ name: event.target.value })}
        onKeyDown={(event) => event.key === "Escape" && close()}
      />
      <Button variant="primary" type="submit">
        Add
      </Button>
    </form>
  );
}
