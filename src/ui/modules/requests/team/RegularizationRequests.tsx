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
import { useRequestDecision } from "@/ui/modules/requests/useRequestDecision";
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

/** The staff's requests to correct forgotten or wrong punches. */
export function RegularizationRequests() {
  const decision = useRequestDecision(
    "regularization",
    useApproveRegularization().mutateAsync,
    useRejectRegularization().mutateAsync,
  );
  const [isRequesting, setIsRequesting] = useState(false);
  return (
    <>
      <RequestsCard
        icon={ClipboardList}
        title="Regularization Requests"
        query={useRegularizationList()}
        noun="regularization requests"
        columns={COLUMNS}
        decision={decision}
        module="attendanceLeave"
        createButton={
          <Button onClick={() => setIsRequesting(true)}>
            <Icon icon={ClipboardList} size={14} />
            Regularise…
          </Button>
        }
      />
      {isRequesting && <RequestRegularizationDialog onClose={() => setIsRequesting(false)} />}
    </>
  );
}
