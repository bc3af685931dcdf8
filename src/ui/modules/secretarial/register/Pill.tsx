import type { DueItem, RowStatus } from "@/rules/secretarial/common/model";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";

type PillTone = RowStatus["tone"];

const PILL: Record<PillTone, BadgeVariant> = {
  bad: "danger",
  warn: "warning",
  mute: "neutral",
  ok: "success",
};

/** The tone for each state of a deadline. */
export const DUE_PILL: Record<DueItem["state"], PillTone> = {
  done: "ok",
  late: "warn",
  overdue: "bad",
  soon: "warn",
  open: "mute",
};

interface PillProps {
  tone: PillTone;
  className?: string;
  children: string;
}

/** A short status in a colour, such as "Complete" in green. */
export const Pill = ({ tone, className, children }: PillProps) => (
  <Badge variant={PILL[tone]} className={className}>
    {children}
  </Badge>
);
