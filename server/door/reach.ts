import type { Firm, WholeFirm } from "@server/store/firm";
import { settingOf } from "@server/store/settings";
import type { People, Reach } from "@server/store/sight";
import { type RecordOf, type TableName, tableOf } from "@server/store/tables";
import type { SightRule } from "@server/store/tables/table";
import type { Staff } from "@server/store/tables/team";
import type { GrantableModule, PermissionAction, Right } from "@/contract/choices/permissions";
import type { MemberRequest } from "./answers";
import type { Member } from "./callers";
import { notPermitted, rightsOf, scopeOf, staffWithin, widest } from "./rights";

/** What a member sees, and what of it he may change with the right that he asked with. */
export function reachOf(
  { firm, caller, rights, sight }: Omit<Member, "firmRecord" | "sessionId">,
  asked: Right | "member",
): Reach {
  const within = (right?: Right) => staffWithin(firm, (right && scopeOf(rights, right)) ?? "own", caller.id);
  const [askedModule, askedAction] = asked.split(":") as [GrantableModule, PermissionAction?];
  const isOfAnotherModule = ({ right }: SightRule) => !right?.startsWith(`${askedModule}:`);

  /** Which right says whose records of a table he sees. */
  function seeingRight(rule: SightRule): Right | undefined {
    const { right, holdsOthers } = rule;
    const isLent = holdsOthers && right && !scopeOf(rights, right) && askedAction && isOfAnotherModule(rule);
    return isLent ? widest(rights, `${askedModule}:view`, `${askedModule}:${askedAction}`) : right;
  }

  function sees(table: TableName): People {
    const rule = ruleOf(table);
    const right = seeingRight(rule);
    const known = `${table} ${right}`;
    let people = sight.get(known);
    if (!people) {
      const { setting, overseenWith } = rule;
      const isOpen = setting && settingOf(firm, "access_controls")[setting] !== "assigned";
      const isEverybodys =
        (isOpen && rule.right && scopeOf(rights, rule.right)) ||
        (overseenWith && scopeOf(rights, overseenWith));
      people = isEverybodys ? "all" : within(right);
      sight.set(known, people);
    }
    return people;
  }

  function covers(table: TableName): People {
    // What takes no right is one's own.
    if (asked === "member") return new Set([caller.id]);
    return askedAction === "view" ? sees(table) : within(asked);
  }

  /** Whoever may bill clients bills all whom he sees, but what a colleague has billed isn't his to change. */
  function addsTo(table: TableName): People {
    return askedAction === "create" && isOfAnotherModule(ruleOf(table)) ? sees(table) : covers(table);
  }

  return { sees, covers, addsTo };
}

/** The firm as it is for the caller when he asks with another right than the answer's own. */
export function firmWith({ firm, caller, rights }: MemberRequest, right: Right): Firm {
  if (!scopeOf(rights, right)) throw notPermitted(right);
  const { whole } = firm;
  return whole.within(reachOf({ firm: whole, caller, rights, sight: new Map() }, right), firm.reading);
}

/** The firm as a member sees it who isn't the one that asks, with one of his rights. */
export const firmAs = (firm: WholeFirm, caller: Staff, right: Right | "member"): Firm =>
  firm.within(reachOf({ firm, caller, rights: rightsOf(firm, caller), sight: new Map() }, right));

/** The record that is meant, when something takes a right beside the answer's own: its scope may leave this one out. */
export const needRight = <N extends TableName>(
  request: MemberRequest,
  right: Right,
  table: N,
  id: string,
): RecordOf<N> => firmWith(request, right).needCovered(table, id);

/** Whether somebody sees a record who isn't the one that asks. */
export function isSeenBy(firm: WholeFirm, memberId: string, table: TableName, id: string): boolean {
  const caller = firm.get("staff", memberId);
  if (!caller) return false;
  const { right } = ruleOf(table);
  if (right && !scopeOf(rightsOf(firm, caller), right)) return false;
  return firmAs(firm, caller, "member").get(table, id) !== undefined;
}

const ruleOf = (table: TableName): SightRule => tableOf(table).sight!;
