import { clientAssigneesHttpSource } from "@/ui/data/clientAssignees";
import { clientsHttpSource } from "@/ui/data/clients";
import { tellComingSoon } from "@/ui/kit/overlays/toastStore";
import { fullName } from "@/ui/kit/words";
import { SelectedRecordsBar } from "@/ui/records/SelectedRecordsBar";
import { SelectionButton } from "@/ui/records/SelectionBar";
import { AssigneeMenu } from "./AssigneeMenu";

interface SelectedClientsBarProps {
  clientIds: string[];
  onClear: () => void;
}

/** What can be done with all selected clients at once. */
export const SelectedClientsBar = ({ clientIds, onClear }: SelectedClientsBarProps) => (
  <SelectedRecordsBar
    noun="client"
    resource="clients"
    ids={clientIds}
    onClear={onClear}
    mark={(id, status) => clientsHttpSource.updateClient({ id, status })}
    remove={clientsHttpSource.deleteClient}
    place="client list"
  >
    {({ isRunning, change }) => (
      <>
        <SelectionButton disabled={isRunning} onClick={() => tellComingSoon("Send Email")}>
          Send Email
        </SelectionButton>
        <AssigneeMenu
          disabled={isRunning}
          onChoose={(member) =>
            change(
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
