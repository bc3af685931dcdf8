import type { ClientPassword } from "@/contract/clientPasswords";
import { useShellStore } from "@/ui/navigation/shellStore";

export const openPassword = ({ id, masterName }: ClientPassword): void =>
  useShellStore.getState().openView({ kind: "passwordDetail", passwordId: id }, masterName);
