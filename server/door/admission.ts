import type { IncomingHttpHeaders } from "node:http";
import { Refusal } from "@server/store/refusal";
import { EVERYTHING } from "@server/store/sight";
import type { RoleGrantScope } from "@/contract/choices/roles";
import type { Answer, Desk, MemberRequest } from "./answers";
import type { Callers, Member } from "./callers";
import { networkOf } from "./networks";
import type { Repeater } from "./onceOnly";
import { type Guest, openTabs } from "./portal";
import { reachOf } from "./reach";
import type { Asker } from "./replies";
import { needSwitchedOn, notPermitted, scopeOf, staffWithin } from "./rights";

/** A request that was let in, before its body is read. */
export interface Admission {
  /** Who asks, when it is for what members of a firm get. */
  asker?: Asker;
  /** Who asks, when he may repeat what he got no answer to. */
  repeater?: Repeater;
  /** Gives the answer, once the input is there. */
  run: (input: unknown) => unknown;
}

/** The access token is missing, expired or revoked. */
export class NotSignedIn extends Refusal {
  constructor() {
    super("unauthenticated", "Please sign in.");
  }
}

/** Lets in who may ask for this answer, by the access token that he brings. */
export function admit(desk: Desk, callers: Callers, answer: Answer, headers: IncomingHttpHeaders): Admission {
  if (answer.right === "nobody") {
    const network = networkOf(headers["x-forwarded-for"]);
    return { run: (input) => answer.run({ ...desk, network }, input) };
  }
  const caller = callers.find(headers.authorization);
  if (!caller) throw new NotSignedIn();
  if (answer.right === "portal") {
    if (!("clients" in caller)) throw new Refusal("forbidden", "Only clients do this, in their portal.");
    return admitToPortal(desk, caller, answer);
  }
  if ("clients" in caller) throw new Refusal("forbidden", "This isn't part of the client portal.");
  if (answer.right === "signedIn") return { run: (input) => answer.run({ ...desk, ...caller }, input) };
  if (answer.right === "platform") {
    if (!("administrator" in caller))
      throw new Refusal("forbidden", "Only a platform administrator may do this.");
    return { run: (input) => answer.run({ ...desk, ...caller }, input) };
  }

  const { right, run } = answer;
  if ("administrator" in caller)
    throw new Refusal("forbidden", "A platform administrator belongs to no firm.");
  if (caller.firmRecord.status !== "active")
    throw new Refusal("forbidden", "Your firm isn't active on Kavlo.");
  let scope: RoleGrantScope | undefined = "own";
  if (right !== "member") {
    scope = scopeOf(caller.rights, right);
    if (!scope) throw notPermitted(right);
    needSwitchedOn(caller.firm, right);
  }
  const firm = caller.firm.within(reachOf(caller, right));
  const asker = { id: caller.caller.id, firm, scope };
  return { asker, repeater: asker, run: (input) => run(requestOf(desk, caller, asker), input) };
}

/** Lets in a client's contact. No reply to him is kept: it would be shared by sight, which is that of the staff. */
function admitToPortal(
  desk: Desk,
  { firm, contact, clients }: Guest,
  { tabs, run }: Extract<Answer, { right: "portal" }>,
): Admission {
  const open = openTabs(firm);
  if (tabs !== "always" && !tabs.some((tab) => open.has(tab)))
    throw new Refusal("forbidden", "This part of the portal is switched off.");
  const actor = { id: contact.id, now: desk.clock.now };
  const request = { ...desk, contact, firm: firm.within({ ...EVERYTHING, clients }, undefined, actor) };
  return { repeater: { id: contact.email, firm, isContact: true }, run: (input) => run(request, input) };
}

/** What a handler gets. Each look at it is remembered, so that an answer is shared by all for whom it holds. */
function requestOf(desk: Desk, member: Member, { id, firm, scope }: Asker): MemberRequest {
  const { settings, vault, send, clock } = desk;
  const { tables, facets } = firm.reading;
  const own = <T>(value: T): T => {
    facets.add("caller");
    for (const [table, version] of member.firm.reading.tables) tables.set(table, version);
    return value;
  };
  /** For what tells nobody when it changes. */
  const passing = <T>(value: T): T => {
    firm.reading.isPassing = true;
    return value;
  };
  return {
    settings,
    vault,
    send,
    firm,
    clock: {
      today: clock.today,
      attendanceDay: clock.attendanceDay,
      now: () => passing(clock.now()),
      in: (seconds) => passing(clock.in(seconds)),
    },
    within: () => {
      facets.add("scope");
      return staffWithin(firm.whole, scope, id);
    },
    get caller() {
      return own(member.caller);
    },
    get rights() {
      return own(member.rights);
    },
    get sessionId() {
      return own(member.sessionId);
    },
    get firmRecord() {
      return passing(member.firmRecord);
    },
    get store() {
      return passing(desk.store);
    },
    get dailyAmounts() {
      return passing(desk.dailyAmounts);
    },
    get live() {
      return passing(desk.live);
    },
    get outside() {
      return passing(desk.outside);
    },
  };
}
