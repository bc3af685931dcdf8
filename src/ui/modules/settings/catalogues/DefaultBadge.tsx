import { Lock } from "lucide-react";
import { Badge } from "@/ui/kit/Badge";
import { Icon } from "@/ui/kit/Icon";

/** Marks an entry that every firm has and no user can change. */
export const DefaultBadge = () => (
  <Badge variant="purple">
    <Icon icon={Lock} size={10} />
    Default
  </Badge>
);
