import { useEffect, useEffectEvent } from "react";
import { useUngroupedClients } from "@/ui/data/clientGroups";
import { Avatar } from "@/ui/kit/Avatar";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { Input } from "@/ui/kit/fields/Input";
import { RowsInSight } from "@/ui/kit/tables/RowsInSight";
import { businessInitials } from "@/ui/kit/words";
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
  const clients = query.data ?? [];

  const all = useUngroupedClients("").data;
  // Whom a colleague has put into a group meanwhile, or deleted, couldn't be unticked any more.
  const forgetGone = useEffectEvent(() => {
    const offered = new Set(all?.map(({ id }) => id));
    const left = picked.filter((id) => offered.has(id));
    if (all && left.length < picked.length) onPick(left);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is ticked later may be newer than the list
  useEffect(() => forgetGone(), [all]);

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
            <RowsInSight rows={clients} headRows={0}>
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
                        {clientCode} · {businessEntity}
                      </span>
                    </span>
                  </label>
                </td>
              )}
            </RowsInSight>
          </table>
        ) : (
          <QueryState query={query} what="clients">
            <p role="status" className="px-4 py-8 text-center text-faint">
              No ungrouped clients found.
            </p>
          </QueryState>
        )}
      </div>
    </div>
  );
}
