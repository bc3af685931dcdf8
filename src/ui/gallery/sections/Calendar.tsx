import { useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { CalendarChip } from "@/ui/kit/CalendarChip";
import { formatMonth } from "@/ui/kit/dates";
import { HUE_CYCLE } from "@/ui/kit/hues";
import { MonthGrid } from "@/ui/kit/MonthGrid";

const createEntries = (day: string, count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `${day} ${index}`, index }));
const entriesByDay = new Map(
  Object.entries({ "2026-08-07": 1, "2026-08-10": 2, "2026-08-20": 12 }).map(([day, count]) => [
    day,
    createEntries(day, count),
  ]),
);

export function Calendar() {
  const [picked, setPicked] = useState("nothing");
  return (
    <Example title={`${formatMonth("2026-08")}; picked: ${picked}`}>
      <div className="flex h-200 w-full overflow-hidden rounded-card border border-faint">
        <MonthGrid
          month="2026-08"
          today="2026-08-10"
          entries={entriesByDay}
          collapsedLimit={2}
          getDayNote={(day) => (day === "2026-08-20" ? "Last day" : undefined)}
        >
          {({ id, index }) => (
            <CalendarChip
              hue={HUE_CYCLE[index % HUE_CYCLE.length]}
              name="GSTR-3B - Jul 2026"
              detail={index % 3 ? "Pending" : "Completed"}
              isDone={index % 3 === 0}
              onClick={() => setPicked(id)}
            />
          )}
        </MonthGrid>
      </div>
    </Example>
  );
}
