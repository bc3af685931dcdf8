import { useEffect, useEffectEvent } from "react";
import type { UngroupedClient } from "@/contract/clientGroups";
import { useUngroupedClients } from "@/ui/data/clientGroups";
import { useClients } from "@/ui/data/clients";
import { Avatar } from "@/ui/kit/Avatar";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { Input } from "@/ui/kit/fields/Input";
import { VirtualRows } from "@/ui/kit/tables/VirtualRows";
import { businessInitials, compareNames } from "@/ui/kit/text";
import { QueryState } from "@/ui/records/QueryState";

interface UngroupedClientsProps {
  search: string;
  onSearch: (search: string) => void;
  /** Clients stay selected while a search hides them. */
  selectedIds: readonly string[];
  onSelectionChange: (selectedIds: string[]) => void;
}

/** Lets the user search and select clients that aren't in a group. */
export function UngroupedClients({
  search,
  onSearch,
  selectedIds,
  onSelectionChange,
}: UngroupedClientsProps) {
  const query = useUngroupedClients(search);
  const ungroupedClients = useUngroupedClients("").data;
  const allClients = useClients().data;

  // The two lists are loaded separately, so each may contain clients that the other one doesn't have yet.
  const ungroupedIds = new Set([...(ungroupedClients ?? []), ...(query.data ?? [])].map(({ id }) => id));
  const unavailableIds = new Set(ungroupedClients && selectedIds.filter((id) => !ungroupedIds.has(id)));
  /** Selected clients that another user has since added to another group. They are listed for every search text. */
  const clientsInOtherGroups =
    unavailableIds.size > 0 && allClients ? allClients.filter(({ id }) => unavailableIds.has(id)) : [];
  const clients = combineAndSortByName(clientsInOtherGroups, query.data ?? []);

  // The user can't deselect a deleted client, because it isn't listed any more.
  const deselectDeletedClients = useEffectEvent(() => {
    if (allClients && clientsInOtherGroups.length < unavailableIds.size) {
      const existingIds = new Set([...ungroupedIds, ...clientsInOtherGroups.map(({ id }) => id)]);
      onSelectionChange(selectedIds.filter((id) => existingIds.has(id)));
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a client that is selected later may be newer than the lists
  useEffect(() => deselectDeletedClients(), [ungroupedClients, allClients]);

  return (
    <div className="grid gap-2">
      <Input
        aria-label="Search ungrouped clients by name"
        placeholder="Search ungrouped clients by name…"
        maxLength={200}
        value={search}
        onChange={(event) => onSearch(event.target.value)}
        // Enter must not save the group.
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
      />
      <div className="h-56 overflow-y-auto rounded-control border border-faint">
        {clients.length > 0 ? (
          <table aria-label="Clients without a group" className="w-full table-fixed">
            <VirtualRows rows={clients} headerRowCount={0}>
              {({ id, businessName, clientCode, businessEntity }) => (
                <td className="h-12 p-0">
                  <label
                    htmlFor={id}
                    className="flex h-full cursor-pointer items-center gap-3 px-3 hover:bg-tint"
                  >
                    <Checkbox
                      id={id}
                      checked={selectedIds.includes(id)}
                      onCheckedChange={(on) =>
                        onSelectionChange(
                          on ? [...selectedIds, id] : selectedIds.filter((selectedId) => selectedId !== id),
                        )
                      }
                    />
                    <Avatar size={28} initials={businessInitials(businessName)} />
                    <span className="min-w-0">
                      <span className="block truncate font-medium text-primary leading-4.5">
                        {businessName}
                      </span>
                      <span className="block truncate text-faint text-tiny leading-4">
                        {unavailableIds.has(id) ? (
                          <span className="text-warning">Already in another group</span>
                        ) : (
                          `${clientCode} · ${businessEntity}`
                        )}
                      </span>
                    </span>
                  </label>
                </td>
              )}
            </VirtualRows>
          </table>
        ) : (
          <QueryState query={query} noun="clients">
            <p role="status" className="px-4 py-8 text-center text-faint">
              No ungrouped clients found.
            </p>
          </QueryState>
        )}
      </div>
    </div>
  );
}

const combineAndSortByName = (
  clientsInOtherGroups: readonly UngroupedClient[],
  foundClients: readonly UngroupedClient[],
) =>
  clientsInOtherGroups.length === 0
    ? foundClients
    : [...clientsInOtherGroups, ...foundClients].sort((one, other) =>
        compareNames(one.businessName, other.businessName),
      );
