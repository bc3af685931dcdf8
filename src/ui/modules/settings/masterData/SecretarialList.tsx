import { Landmark } from "lucide-react";
import {
  type MasterListId,
  masterListKey,
  SECRETARIAL_MASTER_LISTS,
} from "@/rules/secretarial/common/masterLists";
import { useSettingQuery } from "@/ui/data/settings";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { ListPage } from "@/ui/modules/settings/lists/ListPage";
import { QueryState } from "@/ui/records/QueryState";

const LOCKED_NOTE =
  "Used in the Secretarial registers. Built-in values drive deadlines, checks and which fields appear, so they cannot be removed; values you add appear in the dropdown as plain choices. Entries already saved keep their value if you remove an added option.";
const EDITABLE_NOTE =
  "Used in the Secretarial registers. Add or remove options freely; entries already saved keep their value if you remove an option.";

/** The options of one select in the companies' registers, such as the type of a transfer. */
export function SecretarialList({ id }: { id: MasterListId }) {
  const { label, locked, defaults } = SECRETARIAL_MASTER_LISTS[id];
  const setting = masterListKey(id);
  const query = useSettingQuery(setting);
  const builtInOptions = locked ? defaults : [];
  /** For a locked list, only the options that the firm has added are stored. Null means that nothing is stored yet. */
  const listFirmOptions = (stored: string[] | null = null) => stored ?? (locked ? [] : [...defaults]);
  const changeFirmOptions = (applyChange: (names: string[]) => string[]) =>
    changeSettingOrShowError(setting, (stored) => applyChange(listFirmOptions(stored)));
  return (
    <QueryState query={query} noun="options">
      <p className="max-w-220 text-small text-subtle">{locked ? LOCKED_NOTE : EDITABLE_NOTE}</p>
      <ListPage
        title={label}
        icon={Landmark}
        addLabel="+ Add Option"
        rows={[
          ...builtInOptions.map((name) => ({ label: name, extra: "Built-in" })),
          ...listFirmOptions(query.data).flatMap((name) =>
            builtInOptions.includes(name) ? [] : { label: name },
          ),
        ]}
        onAdd={(name) =>
          changeFirmOptions((names) =>
            [...builtInOptions, ...names].includes(name) ? names : [...names, name],
          )
        }
        onRemove={(name) => changeFirmOptions((names) => names.filter((other) => other !== name))}
      />
    </QueryState>
  );
}
