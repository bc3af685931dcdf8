import { Plus, Trash2, Users } from "lucide-react";
import { useRef, useState } from "react";
import type { ClientGroup, UngroupedClient } from "@/contract/clientGroups";
import {
  useClientGroupMembers,
  useLinkClientsToGroup,
  useUnlinkClientFromGroup,
} from "@/ui/data/clientGroups";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { formatNumber } from "@/ui/kit/numbers";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { SectionCard } from "@/ui/kit/SectionCard";
import { businessInitials } from "@/ui/kit/text";
import { UngroupedClients } from "@/ui/modules/clientGroups/form/UngroupedClients";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { PortalContacts } from "./PortalContacts";

/** The clients in a group, and the contacts who can see all of them in the client portal. */
export function GroupMembersTab({ group }: { group: ClientGroup }) {
  const { id: groupId, isPartlySeen } = group;
  const query = useClientGroupMembers(groupId);
  const members = query.data ?? [];
  const [isAdding, setIsAdding] = useState(false);
  const [search, setSearch] = useState("");
  const [selectedIds, setSelectedIds] = useState<readonly string[]>([]);
  const addButton = useRef<HTMLButtonElement>(null);
  // When the panel closes, the focus must not move to the first "Remove" button, which another Enter would press.
  const focusFallback = useFocusFallback(() => (isAdding ? undefined : addButton.current));

  const linking = useSaving(useLinkClientsToGroup().mutateAsync, {
    successMessage: {
      title: "Clients added to group",
      body: `${formatNumber(selectedIds.length)} client(s) linked.`,
    },
    errorTitle: "Could not add clients",
    close: () => {
      setSelectedIds([]);
      setSearch("");
      setIsAdding(false);
    },
  });
  const unlinkClient = useUnlinkClientFromGroup();
  const unlinking = useSaving(
    async ({ id, businessName }: UngroupedClient) => {
      await unlinkClient.mutateAsync({ groupId, clientId: id });
      return businessName;
    },
    {
      successMessage: (name) => ({ title: "Client removed from group", body: name }),
      errorTitle: "Could not remove client",
    },
  );

  return (
    <>
      <SectionCard
        icon={Users}
        hue="blue"
        title="Members"
        count={query.data?.length}
        className="shrink-0"
        actions={
          !isPartlySeen && (
            <Button ref={addButton} size="sm" aria-expanded={isAdding} onClick={() => setIsAdding(!isAdding)}>
              <Icon icon={Plus} size={13} />
              Add Clients
            </Button>
          )
        }
      >
        {isAdding && (
          <div {...focusFallback} className="border-faintest border-t bg-tint p-4">
            <UngroupedClients
              search={search}
              onSearch={setSearch}
              selectedIds={selectedIds}
              onSelectionChange={setSelectedIds}
            />
            <div className="mt-3 flex items-center gap-2">
              <p className="mr-auto text-small text-subtle">{formatNumber(selectedIds.length)} selected</p>
              <Button size="sm" onClick={() => setIsAdding(false)}>
                Cancel
              </Button>
              <Button
                size="sm"
                variant="primary"
                disabled={selectedIds.length === 0 || linking.isSaving}
                onClick={() => linking.save({ groupId, clientIds: [...selectedIds] })}
              >
                {linking.isSaving ? "Adding…" : "Add Selected"}
              </Button>
            </div>
          </div>
        )}
        {members.length > 0 ? (
          <ul>
            {members.map((client) => (
              <li key={client.id} className="flex h-13 items-center gap-3 border-faintest border-t px-4">
                <Avatar size={34} initials={businessInitials(client.businessName)} />
                <span className="min-w-0 truncate font-semibold text-primary">{client.businessName}</span>
                <span className="shrink-0 font-mono text-faint text-small">{client.clientCode}</span>
                {client.businessEntity && <Badge variant="purple">{client.businessEntity}</Badge>}
                {!isPartlySeen && (
                  <Button
                    size="sm"
                    variant="ghost"
                    className="ml-auto"
                    aria-label={`Remove ${client.businessName}`}
                    disabled={unlinking.isSaving}
                    onClick={() => unlinking.save(client)}
                  >
                    <Icon icon={Trash2} size={13} />
                    Remove
                  </Button>
                )}
              </li>
            ))}
          </ul>
        ) : (
          <QueryState query={query} noun="members">
            <EmptyState
              icon={Users}
              title="No clients linked yet"
              description='Use "Add Clients" above to link some.'
            />
          </QueryState>
        )}
      </SectionCard>
      <PortalContacts group={group} />
    </>
  );
}
