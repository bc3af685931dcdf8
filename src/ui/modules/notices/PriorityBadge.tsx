import type { NoticePriority } from "@/contract/constants/notices";
import { Badge } from "@/ui/kit/Badge";

const VARIANTS = { Urgent: "danger", Important: "warning", Normal: "neutral" } as const;

export const PriorityBadge = ({ priority }: { priority: NoticePriority }) => (
  <Badge variant={VARIANTS[priority]}>{priority}</Badge>
);
