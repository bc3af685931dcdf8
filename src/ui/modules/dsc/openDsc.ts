import type { Dsc } from "@/contract/dsc";
import { useShellStore } from "@/ui/navigation/shellStore";

export const openDsc = ({ id, holderName }: Dsc): void =>
  useShellStore.getState().openView({ kind: "dscDetail", dscId: id }, holderName);
