import type { DscType } from "@/contract/constants/dsc";
import { Badge } from "@/ui/kit/Badge";

/** Most are the one kind: only the other stands out. */
export const DscTypeBadge = ({ type }: { type: DscType }) => (
  <Badge variant={type === "Organisational DSC" ? "purple" : "neutral"}>{type}</Badge>
);
