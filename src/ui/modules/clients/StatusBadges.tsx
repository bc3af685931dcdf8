import type { ClientStatus } from "@/contract/constants/clients";
import { Badge } from "@/ui/kit/Badge";

export const ClientStatusBadge = ({ status }: { status: ClientStatus }) => (
  <Badge variant={status === "Active" ? "success" : "neutral"}>{status}</Badge>
);

/** Shows the status of a GST registration, as text from the GST database, such as "Active". */
export const GstStatusBadge = ({ status }: { status?: string }) => (
  <Badge variant={status?.toLowerCase() === "active" ? "success" : "danger"}>{status || "—"}</Badge>
);
