import { Lock } from "lucide-react";
import { Badge } from "@/ui/kit/Badge";
import { Icon } from "@/ui/kit/Icon";

/** Marks what every firm has, and nobody changes. */
export const DefaultBadge = () => (
  <Badge variant="purple">
    <Icon icon={Lock} size={10} />
    Default
  </Badge>
);
