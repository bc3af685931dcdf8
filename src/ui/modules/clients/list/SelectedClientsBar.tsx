import { clientAssigneesHttpSource } from "@/ui/data/clientAssignees";
import { clientsHttpSource } from "@/ui/data/clients";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { fullName } from "@/ui/kit/text";
import { SelectedRecordsBar } from "@/ui/records/SelectedRecordsBar";
import { SelectionButton } from "@/ui/records/SelectionBar";
import { AssigneeMenu } from "./AssigneeMenu";

interface SelectedClientsBarProps {
  clientIds: string[];
  onClear: () => void;
}

/** The actions for all selected clients. */
export const SelectedClientsBar = ({ clientIds, onClear }: SelectedClientsBarProps) => (
  <SelectedRecordsBar
    noun="client"
    resource="clients"
    ids={clientIds}
    onClear={onClear}
    setStatus={(id, status) => clientsHttpSource.updateClient({ id, status })}
    deleteRecord={clientsHttpSource.deleteClient}
    listName="client list"
  >
    {({ isRunning, changeAll }) => (
      <>
        <SelectionButton disabled={isRunning} onClick={() => showComingSoonToast("Send Email")}>
          Send Email
        </SelectionButton>
        <AssigneeMenu
          disabled={isRunning}
          onSelect={(member) =>
            changeAll(
              `Assigned to ${fullName(member)}`,
              (clientId) => clientAssigneesHttpSource.add({ clientId, userId: member.id, role: "Assignee" }),
              "client-assignees",
            )
          }
        />
      </>
    )}
  </SelectedRecordsBar>
);
