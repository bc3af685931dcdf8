import type { ClientStatus } from "@/contract/constants/clients";
import { Badge } from "@/ui/kit/Badge";

/** Whether the firm still works for a client. */
export const ClientStatusBadge = ({ status }: { status: ClientStatus }) => (
  <Badge variant={status === "Active" ? "success" : "neutral"}>{status}</Badge>
);

/** What the GST database says of a registration, in its own words. */
export const GstStatusBadge = ({ status }: { status?: string }) => (
  <Badge variant={status?.toLowerCase() === "active" ? "success" : "danger"}>{status || "—"}</Badge>
);
