import { SETTING_DEFAULTS } from "@/contract/choices/settings";
import type { Member } from "./callers";
import { settingOf } from "./firms";
import { type Right, scopeOf, staffWithin } from "./rights";
import type { People, Reach } from "./sight";
import { type TableName, tables } from "./tables";
import type { AnyTable, SightRule } from "./tables/table";

/** What a member sees, and what of it he may change with the right that he asked with. */
export function reachOf({ firm, caller, rights, sight }: Member, asked: Right | "member"): Reach {
  const within = (right: Right) => staffWithin(firm, scopeOf(rights, right) ?? "own", caller.id);

  function sees(table: TableName): People {
    let people = sight.get(table);
    if (!people) {
      const { right, setting } = ruleOf(table);
      const controls = { ...SETTING_DEFAULTS.access_controls, ...settingOf(firm, "access_controls") };
      const isEverybodys = setting && controls[setting] !== "assigned" && scopeOf(rights, right);
      people = isEverybodys ? "all" : within(right);
      sight.set(table, people);
    }
    return people;
  }

  function covers(table: TableName): People {
    // What takes no right is one's own.
    if (asked === "member") return new Set([caller.id]);
    const [module, action] = asked.split(":");
    const isOfAnotherModule = !ruleOf(table).right.startsWith(`${module}:`);
    return isOfAnotherModule || action === "view" ? sees(table) : within(asked);
  }

  return { sees, covers };
}

const ruleOf = (table: TableName): SightRule => (tables[table] as AnyTable).sight!;
