import type { LinkStatus } from "@/contract/constants/clientPasswords";
import { Badge } from "@/ui/kit/Badge";

export const LinkStatusBadge = ({ status }: { status: LinkStatus }) => (
  <Badge variant={status === "Auto" ? "success" : "neutral"}>{status}</Badge>
);
