import { Landmark } from "lucide-react";
import {
  type MasterListId,
  masterListKey,
  SECRETARIAL_MASTER_LISTS,
} from "@/rules/secretarial/common/masterLists";
import { useSettingQuery } from "@/ui/data/settings";
import { changeAtOnce } from "@/ui/modules/settings/changeAtOnce";
import { ListPage } from "@/ui/modules/settings/lists/ListPage";
import { QueryState } from "@/ui/records/QueryState";

const LOCKED_NOTE =
  "Used in the Secretarial registers. Built-in values drive deadlines, checks and which fields appear, so they cannot be removed; values you add appear in the dropdown as plain choices. Entries already saved keep their value if you remove an added option.";
const EDITABLE_NOTE =
  "Used in the Secretarial registers. Add or remove options freely; entries already saved keep their value if you remove an option.";

/** What the registers of companies offer in one of their selects. */
export function SecretarialList({ id }: { id: MasterListId }) {
  const { label, locked, defaults } = SECRETARIAL_MASTER_LISTS[id];
  const setting = masterListKey(id);
  const query = useSettingQuery(setting);
  const builtIn = locked ? defaults : [];
  /** Of a locked list the firm stores its additions alone. */
  const ownOf = (stored: string[] | null = null) => stored ?? (locked ? [] : [...defaults]);
  const change = (next: (names: string[]) => string[]) =>
    changeAtOnce(setting, (stored) => next(ownOf(stored)));
  return (
    <QueryState query={query} noun="options">
      <p className="max-w-220 text-small text-subtle">{locked ? LOCKED_NOTE : EDITABLE_NOTE}</p>
      <ListPage
        title={label}
        icon={Landmark}
        addLabel="+ Add Option"
        rows={[
          ...builtIn.map((name) => ({ label: name, extra: "Built-in" })),
          ...ownOf(query.data).flatMap((name) => (builtIn.includes(name) ? [] : { label: name })),
        ]}
        onAdd={(name) =>
          change((names) => ([...builtIn, ...names].includes(name) ? names : [...names, name]))
        }
        onRemove={(name) => change((names) => names.filter((other) => other !== name))}
      />
    </QueryState>
  );
}
