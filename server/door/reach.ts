import type { WholeFirm } from "@server/store/firm";
import { settingOf } from "@server/store/settings";
import type { People, Reach } from "@server/store/sight";
import { type TableName, tableOf } from "@server/store/tables";
import type { SightRule } from "@server/store/tables/table";
import type { Right } from "@/contract/choices/permissions";
import type { Member } from "./callers";
import { rightsOf, scopeOf, staffWithin } from "./rights";

/** What a member sees, and what of it he may change with the right that he asked with. */
export function reachOf(
  { firm, caller, rights, sight }: Omit<Member, "firmRecord" | "sessionId">,
  asked: Right | "member",
): Reach {
  const within = (right?: Right) => staffWithin(firm, (right && scopeOf(rights, right)) ?? "own", caller.id);

  function sees(table: TableName): People {
    let people = sight.get(table);
    if (!people) {
      const { right, setting, overseenWith } = ruleOf(table);
      const isOpen = setting && settingOf(firm, "access_controls")[setting] !== "assigned";
      const isEverybodys =
        (isOpen && right && scopeOf(rights, right)) || (overseenWith && scopeOf(rights, overseenWith));
      people = isEverybodys ? "all" : within(right);
      sight.set(table, people);
    }
    return people;
  }

  function covers(table: TableName): People {
    // What takes no right is one's own.
    if (asked === "member") return new Set([caller.id]);
    const [module, action] = asked.split(":");
    const isOfAnotherModule = !ruleOf(table).right?.startsWith(`${module}:`);
    return isOfAnotherModule || action === "view" ? sees(table) : within(asked);
  }

  return { sees, covers };
}

/** Whether somebody sees a record who isn't the one that asks. */
export function isSeenBy(firm: WholeFirm, memberId: string, table: TableName, id: string): boolean {
  const caller = firm.get("staff", memberId);
  if (!caller) return false;
  const rights = rightsOf(firm, caller);
  const { right } = ruleOf(table);
  if (right && !scopeOf(rights, right)) return false;
  const reach = reachOf({ firm, caller, rights, sight: new Map() }, "member");
  return firm.within(reach).get(table, id) !== undefined;
}

const ruleOf = (table: TableName): SightRule => tableOf(table).sight!;
