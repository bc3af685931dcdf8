import { Calendar } from "lucide-react";
import { memo } from "react";
import type { AuditLogEntry } from "@/contract/auditLog";
import { summaryOf } from "@/rules/auditLog/summaryOf";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { formatClockTime } from "@/ui/kit/dates";
import { type HueName, hueFor } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { personInitials } from "@/ui/kit/text";

const HUE_BADGE: Record<HueName, BadgeVariant> = {
  blue: "blue",
  purple: "purple",
  orange: "orange",
  pink: "pink",
  teal: "teal",
  red: "danger",
  green: "success",
  amber: "warning",
};

/** Entries without a name are automatic actions of the server. */
export const getActorName = ({ actorName }: AuditLogEntry) => actorName || "System";

interface DayCardProps {
  label: string;
  hue: HueName;
  entries: readonly AuditLogEntry[];
}

/** The entries of one day. Memoized, because it would otherwise render again for each typed character of a search. */
export const DayCard = memo(({ label, hue, entries }: DayCardProps) => (
  <section className="shrink-0 rounded-card border border-faint bg-card shadow-card">
    {/* The header stays visible below the filters while the user scrolls through the entries. */}
    <header className="sticky -top-3 z-1 flex items-center gap-3 rounded-t-card border-faint border-b bg-card px-4 py-3 short:-top-2 short:py-2">
      <IconTile icon={Calendar} hue={hue} size={28} />
      <h2 className="font-bold text-heading text-primary">{label}</h2>
      <Badge className="-ml-1">{entries.length}</Badge>
    </header>
    <ol>
      {entries.map((entry) => (
        <li
          key={entry.id}
          className="grid min-h-11 grid-cols-[28px_1fr_160px_64px] items-center gap-3 border-faintest border-t px-4 py-2 first:border-t-0 last:rounded-b-card hover:bg-tint narrow:grid-cols-[28px_1fr_132px_64px] short:min-h-9 short:py-1"
        >
          <Avatar initials={personInitials(getActorName(entry))} />
          <p className="wrap-anywhere">
            <strong className="font-semibold text-primary">{getActorName(entry)}</strong> {summaryOf(entry)}
          </p>
          <span>
            {entry.module && <Badge variant={HUE_BADGE[hueFor(entry.module)]}>{entry.module}</Badge>}
          </span>
          <time
            dateTime={entry.occurredAt}
            className="whitespace-nowrap text-right font-mono text-small text-subtle tracking-[-0.01em]"
          >
            {formatClockTime(entry.occurredAt)}
          </time>
        </li>
      ))}
    </ol>
  </section>
));
