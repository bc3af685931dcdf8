import { resolveShift } from "@/contract/shifts";
import { useAuthStore } from "@/ui/data/authStore";
import { useShifts } from "@/ui/data/settings";
import { useEmployeeDetail } from "@/ui/data/team";

export function useOwnShift() {
  const userId = useAuthStore((store) => store.userId);
  return resolveShift(useShifts(), useEmployeeDetail(userId).data?.shift);
}
