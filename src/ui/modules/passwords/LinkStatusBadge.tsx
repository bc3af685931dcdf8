import type { LinkStatus } from "@/contract/constants/clientPasswords";
import { Badge } from "@/ui/kit/Badge";

/** Shows whether a password has its portal's web address ("Auto"), or one that the user has entered ("Manual"). */
export const LinkStatusBadge = ({ status }: { status: LinkStatus }) => (
  <Badge variant={status === "Auto" ? "success" : "neutral"}>{status}</Badge>
);
