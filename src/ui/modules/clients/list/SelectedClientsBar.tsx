import { useState } from "react";
import type { ClientStatus } from "@/contract/choices/clients";
import type { LiveResource } from "@/contract/choices/liveResources";
import { clientAssigneesHttpSource } from "@/ui/data/clientAssignees";
import { clientsHttpSource } from "@/ui/data/clients";
import { ConfirmDialog } from "@/ui/kit/ConfirmDialog";
import { tellComingSoon } from "@/ui/kit/toastStore";
import { counted, fullName } from "@/ui/kit/words";
import { SelectionBar, SelectionButton } from "@/ui/records/SelectionBar";
import { useBulkChange } from "@/ui/records/useBulkChange";
import { AssigneeMenu } from "./AssigneeMenu";

interface SelectedClientsBarProps {
  clientIds: string[];
  onClear: () => void;
}

/** What can be done with all selected clients at once. */
export function SelectedClientsBar({ clientIds, onClear }: SelectedClientsBarProps) {
  const [isDeleting, setIsDeleting] = useState(false);
  const bulk = useBulkChange();

  async function change(
    label: string,
    changeOne: (clientId: string) => Promise<unknown>,
    resource: LiveResource = "clients",
  ) {
    await bulk.run({ label, noun: "client", ids: clientIds, change: changeOne, resource });
    onClear();
  }
  const mark = (status: ClientStatus) =>
    change(`Marked ${status.toLowerCase()}`, (id) => clientsHttpSource.updateClient({ id, status }));

  return (
    <>
      <SelectionBar count={clientIds.length} done={bulk.done} onClear={onClear}>
        <SelectionButton disabled={bulk.isRunning} onClick={() => tellComingSoon("Send Email")}>
          Send Email
        </SelectionButton>
        <AssigneeMenu
          disabled={bulk.isRunning}
          onChoose={(member) =>
            change(
              `Assigned to ${fullName(member)}`,
              (clientId) => clientAssigneesHttpSource.add({ clientId, userId: member.id, role: "Assignee" }),
              "client-assignees",
            )
          }
        />
        <SelectionButton disabled={bulk.isRunning} onClick={() => mark("Active")}>
          Mark Active
        </SelectionButton>
        <SelectionButton disabled={bulk.isRunning} onClick={() => mark("Inactive")}>
          Mark Inactive
        </SelectionButton>
        <SelectionButton variant="danger" disabled={bulk.isRunning} onClick={() => setIsDeleting(true)}>
          Delete
        </SelectionButton>
      </SelectionBar>
      <ConfirmDialog
        open={isDeleting}
        onOpenChange={setIsDeleting}
        tone="danger"
        title={`Delete ${counted(clientIds.length, "client")}?`}
        description="They will be removed from the client list. This can't be undone."
        confirmLabel="Delete"
        // The question closes at once: the bar shows that the work goes on.
        onConfirm={() => {
          change("Clients deleted", clientsHttpSource.deleteClient);
        }}
      />
    </>
  );
}
