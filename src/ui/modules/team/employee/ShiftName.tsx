import { resolveShift } from "@/contract/shifts";
import { useShifts } from "@/ui/data/settings";
import { formatTime12 } from "@/ui/kit/dates";

/** Shows "General (9:30 am – 6:30 pm)". Without a `shiftId`, this is the firm's default shift. */
export function ShiftName({ shiftId }: { shiftId: string | null }) {
  const shift = resolveShift(useShifts(), shiftId);
  return shift ? `${shift.name} (${formatTime12(shift.startTime)} – ${formatTime12(shift.endTime)})` : "—";
}
