import type { ClientRecord } from "@/ui/data/clients";
import { useShellStore } from "@/ui/navigation/shellStore";

/** Opens a client's page. */
export const openClient = ({ id, businessName }: Pick<ClientRecord, "id" | "businessName">) =>
  useShellStore.getState().openView({ kind: "clientDetail", clientId: id }, businessName);
