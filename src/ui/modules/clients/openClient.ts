import type { ClientRecord } from "@/ui/data/clients";
import { useShellStore } from "@/ui/navigation/shellStore";

export const openClient = ({ id, businessName }: Pick<ClientRecord, "id" | "businessName">) =>
  useShellStore.getState().openView({ kind: "clientDetail", clientId: id }, businessName);
