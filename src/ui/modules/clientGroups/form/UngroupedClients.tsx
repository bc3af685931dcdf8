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
  /** Ids, in the order of picking. They stay when a search hides them. */
  picked: readonly string[];
  onPick: (picked: string[]) => void;
}

/** Finds and ticks clients who are in no group yet. */
export function UngroupedClients({ search, onSearch, picked, onPick }: UngroupedClientsProps) {
  const query = useUngroupedClients(search);
  const ungrouped = useUngroupedClients("").data;
  const everybody = useClients().data;

  // Either list may be newer than the other.
  const offered = new Set([...(ungrouped ?? []), ...(query.data ?? [])].map(({ id }) => id));
  const gone = new Set(ungrouped && picked.filter((id) => !offered.has(id)));
  /** Ticked here, and put into another group by a colleague meanwhile: also a search doesn't hide them. */
  const taken = gone.size > 0 && everybody ? everybody.filter(({ id }) => gone.has(id)) : [];
  const clients = inOrder(taken, query.data ?? []);

  // A deleted client couldn't be unticked any more.
  const forgetDeleted = useEffectEvent(() => {
    if (everybody && taken.length < gone.size) {
      const left = new Set([...offered, ...taken.map(({ id }) => id)]);
      onPick(picked.filter((id) => left.has(id)));
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is ticked later may be newer than the lists
  useEffect(() => forgetDeleted(), [ungrouped, everybody]);

  return (
    <div className="grid gap-2">
      <Input
        aria-label="Search ungrouped clients by name"
        placeholder="Search ungrouped clients by name…"
        maxLength={200}
        value={search}
        onChange={(event) => onSearch(event.target.value)}
        // It finds clients, and doesn't save the group yet.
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
                      checked={picked.includes(id)}
                      onCheckedChange={(on) =>
                        onPick(on ? [...picked, id] : picked.filter((one) => one !== id))
                      }
                    />
                    <Avatar size={28} initials={businessInitials(businessName)} />
                    <span className="min-w-0">
                      <span className="block truncate font-medium text-primary leading-4.5">
                        {businessName}
                      </span>
                      <span className="block truncate text-faint text-tiny leading-4">
                        {gone.has(id) ? (
                          <span className="text-warning">Is in another group by now</span>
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

/** Each stays where he stood. */
const inOrder = (taken: readonly UngroupedClient[], found: readonly UngroupedClient[]) =>
  taken.length === 0
    ? found
    : [...taken, ...found].sort((one, other) => compareNames(one.businessName, other.businessName));
