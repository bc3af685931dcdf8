import { ClipboardList } from "lucide-react";
import { useState } from "react";
import type { AttendanceRegularization } from "@/contract/attendanceRegularization";
import {
  useApproveRegularization,
  useRegularizationList,
  useRejectRegularization,
} from "@/ui/data/attendanceRegularization";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { codeColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { formatPunch } from "@/ui/modules/attendance/formatPunch";
import { RequestRegularizationDialog } from "@/ui/modules/requests/RequestRegularizationDialog";
import { requestStatusColumn } from "@/ui/modules/requests/requestStatusColumn";
import { useDecision } from "@/ui/modules/requests/useDecision";
import { RequestsCard } from "./RequestsCard";

const COLUMNS: TableColumn<AttendanceRegularization>[] = [
  codeColumn("Date", ({ date }) => date, { width: 114 }),
  codeColumn("Requested Clock In", ({ requestedClockIn }) => formatPunch(requestedClockIn)),
  codeColumn("Requested Clock Out", ({ requestedClockOut }) => formatPunch(requestedClockOut), {
    width: 148,
  }),
  textColumn("Reason", ({ reason }) => reason, { width: 200 }),
  requestStatusColumn(),
];

/** Punches that were forgotten or went wrong, as the staff want them corrected. */
export function RegularizationRequests() {
  const decision = useDecision(
    "regularization",
    useApproveRegularization().mutateAsync,
    useRejectRegularization().mutateAsync,
  );
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      <RequestsCard
        icon={ClipboardList}
        title="Regularization Requests"
        query={useRegularizationList()}
        what="regularization requests"
        columns={COLUMNS}
        decision={decision}
        module="attendanceLeave"
        action={
          <Button onClick={() => setIsAsking(true)}>
            <Icon icon={ClipboardList} size={14} />
            Regularise…
          </Button>
        }
      />
      {isAsking && <RequestRegularizationDialog onClose={() => setIsAsking(false)} />}
    </>
  );
}
