import { CalendarHeart } from "lucide-react";
import { attendanceDay } from "@/rules/attendance/punches";
import { type UpcomingHoliday, upcomingHolidays } from "@/rules/leave/upcomingHolidays";
import { useHolidays } from "@/ui/data/settings";
import { Badge } from "@/ui/kit/Badge";
import { formatShortWeekday } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { dateColumn, textColumn } from "@/ui/kit/tables/columns";
import { useClockValue } from "@/ui/kit/useClockValue";
import { QueryState } from "@/ui/records/QueryState";
import { CardTable } from "./CardTable";

const COLUMNS = [
  dateColumn<UpcomingHoliday>("Date", ({ date }) => date),
  textColumn<UpcomingHoliday>("Holiday", ({ name }) => name),
  textColumn<UpcomingHoliday>("Day", ({ date }) => formatShortWeekday(date)),
];

export function HolidayList() {
  const query = useHolidays();
  const today = useClockValue(attendanceDay);
  const holidays = upcomingHolidays(query.data, today);
  return (
    <SectionCard
      icon={CalendarHeart}
      hue="teal"
      title="Holiday List"
      actions={holidays.length > 0 && <Badge variant="teal">{holidays.length}</Badge>}
    >
      {holidays.length > 0 ? (
        <CardTable label="Holiday List" fillHeight columns={COLUMNS} rows={holidays} />
      ) : (
        <QueryState query={query} noun="holidays">
          <EmptyState icon={CalendarHeart} hue="teal" title="No upcoming holidays" />
        </QueryState>
      )}
    </SectionCard>
  );
}
