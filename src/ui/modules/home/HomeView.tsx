import type { ReactNode } from "react";
import { useAuthStore } from "@/ui/data/authStore";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { useClockValue } from "@/ui/kit/useClockValue";
import { AttendanceDashboard } from "@/ui/modules/attendance/AttendanceDashboard";
import { QuickNotesTab } from "@/ui/modules/notes/QuickNotesTab";
import { TimesheetDashboard } from "@/ui/modules/timesheet/TimesheetDashboard";
import { useTabState } from "@/ui/navigation/useTabState";

interface HomeTab {
  id: string;
  label: string;
  content: () => ReactNode;
}

const TABS: HomeTab[] = [
  { id: "attendance", label: "Attendance", content: () => <AttendanceDashboard /> },
  { id: "timesheet", label: "Timesheet", content: () => <TimesheetDashboard /> },
  { id: "notes", label: "Notes", content: () => <QuickNotesTab /> },
];

function greetingAt(now: number): string {
  const hour = new Date(now).getHours();
  if (hour < 12) return "Good Morning";
  return hour < 17 ? "Good Afternoon" : "Good Evening";
}

/** The first screen after signing in. */
export function HomeView() {
  const userName = useAuthStore((store) => store.userName);
  const orgName = useAuthStore((store) => store.orgName);
  const greeting = useClockValue(greetingAt);
  const [selectedId, setSelectedId] = useTabState("tab", TABS[0].id);
  const { id: activeId, content } = TABS.find(({ id }) => id === selectedId) ?? TABS[0];
  return (
    <div className="flex min-h-0 flex-1 flex-col overflow-y-scroll bg-card">
      <header className="flex shrink-0 items-center justify-between gap-6 border-faint border-b bg-tint py-4 pr-2.5 pl-5 narrow:pr-1.5 narrow:pl-4 short:py-3">
        <div className="min-w-0">
          <h1 className="truncate font-bold text-page text-primary tracking-[-0.02em] short:text-[20px] short:leading-7">
            {greeting}, {userName}!
          </h1>
          <p className="truncate text-subtle">See what's happening{orgName && ` at ${orgName}`} today</p>
        </div>
        <SegmentedTabs
          aria-label="Home"
          variant="pill"
          scrollable={false}
          items={TABS}
          value={activeId}
          onValueChange={setSelectedId}
        />
      </header>
      {content()}
    </div>
  );
}
