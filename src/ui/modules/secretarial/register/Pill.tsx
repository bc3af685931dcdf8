import type { DueItem, RowStatus } from "@/rules/secretarial/common/model";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";

type Tone = RowStatus["tone"];

const PILL: Record<Tone, BadgeVariant> = {
  bad: "danger",
  warn: "warning",
  mute: "neutral",
  ok: "success",
};

/** How a deadline stands. */
export const DUE_PILL: Record<DueItem["state"], Tone> = {
  done: "ok",
  late: "warn",
  overdue: "bad",
  soon: "warn",
  open: "mute",
};

interface PillProps {
  tone: Tone;
  className?: string;
  children: string;
}

/** How something in a register stands, in a word or two. */
export const Pill = ({ tone, className, children }: PillProps) => (
  <Badge variant={PILL[tone]} className={className}>
    {children}
  </Badge>
);
