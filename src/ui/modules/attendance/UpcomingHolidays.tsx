import { CalendarDays } from "lucide-react";
import { type UpcomingHoliday, upcomingHolidays } from "@/rules/leave/upcomingHolidays";
import { useHolidays } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { formatShortWeekday } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SectionHeader } from "@/ui/kit/SectionHeader";
import { dateColumn, textColumn } from "@/ui/kit/tables/columns";
import { FullWidthTable } from "@/ui/kit/tables/FullWidthTable";
import { QueryState } from "@/ui/records/QueryState";

const COLUMNS = [
  dateColumn<UpcomingHoliday>("Date", ({ date }) => date, { width: 150, grows: true }),
  textColumn<UpcomingHoliday>("Holiday", ({ name }) => name, { width: 170 }),
  textColumn<UpcomingHoliday>("Day", ({ date }) => formatShortWeekday(date), { width: 70 }),
];

export function UpcomingHolidays({ today }: { today: string }) {
  const query = useHolidays();
  return (
    <section className="min-w-0">
      <SectionHeader
        className="min-h-18.5 px-5 py-5 narrow:px-4 short:py-4"
        title="Upcoming holidays"
        subtitle="From your firm's holiday calendar"
      />
      <FullWidthTable label="Upcoming holidays" columns={COLUMNS} rows={upcomingHolidays(query.data, today)}>
        <QueryState query={query} noun="holidays">
          <EmptyState
            icon={CalendarDays}
            title="No upcoming holidays"
            description="Add dates to the holiday calendar in Settings to populate this list."
            action={<Button onClick={() => showComingSoonToast("Import holidays")}>Import holidays…</Button>}
          />
        </QueryState>
      </FullWidthTable>
    </section>
  );
}
