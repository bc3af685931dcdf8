import type { License } from "@/contract/licenses";
import { useShellStore } from "@/ui/navigation/shellStore";

export const openLicense = ({ id, licenseName }: License): void =>
  useShellStore.getState().openView({ kind: "licenseDetail", licenseId: id }, licenseName);
