import type { DscType } from "@/contract/constants/dsc";
import { Badge } from "@/ui/kit/Badge";

/** Only organisational DSCs are coloured, because most DSCs are client DSCs. */
export const DscTypeBadge = ({ type }: { type: DscType }) => (
  <Badge variant={type === "Organisational DSC" ? "purple" : "neutral"}>{type}</Badge>
);
