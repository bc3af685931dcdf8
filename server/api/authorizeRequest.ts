import type { IncomingHttpHeaders } from "node:http";
import { Refusal } from "@server/store/refusal";
import { FULL_ACCESS } from "@server/store/visibility";
import type { RoleGrantScope } from "@/contract/constants/roles";
import type { Authenticator, StaffCaller } from "./authentication";
import type { Handler, ServerContext, StaffRequest } from "./defineHandlers";
import type { RequestSender } from "./idempotency";
import { getCallerNetwork } from "./networks";
import { listEnabledPortalTabs, type PortalCaller } from "./portal";
import { recordAccessOf } from "./recordAccess";
import type { StaffAccess } from "./replyCache";
import { checkModuleEnabled, createMissingRightRefusal, getGrantedScope, resolveScope } from "./rights";

/** A request whose caller may use the operation. Its body hasn't been read yet. */
export interface AuthorizedRequest {
  /** Set for operations of staff members. Their replies can be cached. */
  staffAccess?: StaffAccess;
  /**
   * The staff member or client's contact who sends the request. Undefined for operations that don't need an active
   * firm.
   */
  sender?: RequestSender;
  /** Runs the handler with the parsed input. */
  run: (input: unknown) => unknown;
}

/** The access token is missing, expired or revoked. */
export class NotSignedInError extends Refusal {
  constructor() {
    super("unauthenticated", "Please sign in.");
  }
}

/** Finds the caller of the access token, and checks that they may use the operation. */
export function authorizeRequest(
  context: ServerContext,
  authenticator: Authenticator,
  handler: Handler,
  headers: IncomingHttpHeaders,
): AuthorizedRequest {
  if (handler.right === "public") {
    const network = getCallerNetwork(headers["x-forwarded-for"]);
    return { run: (input) => handler.run({ ...context, network }, input) };
  }
  const caller = authenticator.findCaller(headers.authorization);
  if (!caller) throw new NotSignedInError();
  if (handler.right === "portal") {
    if (!("clients" in caller))
      throw new Refusal("forbidden", "Only clients can do this, in the client portal.");
    return authorizePortalRequest(context, caller, handler);
  }
  if ("clients" in caller) throw new Refusal("forbidden", "This isn't part of the client portal.");
  if (handler.right === "signedIn") return { run: (input) => handler.run({ ...context, ...caller }, input) };
  if (handler.right === "platform") {
    if (!("administrator" in caller))
      throw new Refusal("forbidden", "Only a platform administrator can do this.");
    return { run: (input) => handler.run({ ...context, ...caller }, input) };
  }

  const { right, run } = handler;
  if ("administrator" in caller)
    throw new Refusal(
      "forbidden",
      "Platform administrators can't do this, because they aren't members of a firm.",
    );
  if (caller.firmRecord.status !== "active")
    throw new Refusal("forbidden", "Your firm isn't active on Kavlo.");
  let scope: RoleGrantScope | undefined = "own";
  if (right !== "anyStaff") {
    scope = getGrantedScope(caller.rights, right);
    if (!scope) throw createMissingRightRefusal(right);
    checkModuleEnabled(caller.firm, right);
  }
  const firm = caller.firm.withAccess(recordAccessOf(caller, right));
  const staffAccess = { id: caller.caller.id, firm, scope };
  return {
    staffAccess,
    sender: staffAccess,
    run: (input) => run(createStaffRequest(context, caller, staffAccess), input),
  };
}

/** Replies to contacts aren't cached, so the result has no `staffAccess`. */
function authorizePortalRequest(
  context: ServerContext,
  { firm, contact, clients }: PortalCaller,
  { tabs, run }: Extract<Handler, { right: "portal" }>,
): AuthorizedRequest {
  const enabledTabs = listEnabledPortalTabs(firm);
  if (tabs !== "always" && !tabs.some((tab) => enabledTabs.has(tab)))
    throw new Refusal("forbidden", "This part of the portal is switched off.");
  const actor = { id: contact.id, now: context.clock.now };
  const request = {
    ...context,
    contact,
    firm: firm.withAccess({ ...FULL_ACCESS, clients }, undefined, actor),
  };
  return { sender: { id: contact.email, firm, isContact: true }, run: (input) => run(request, input) };
}

/**
 * The request that a handler gets. It records which properties the handler reads, because the reply is then shared with
 * all callers for whom these are the same.
 */
function createStaffRequest(
  context: ServerContext,
  staffCaller: StaffCaller,
  { id, firm, scope }: StaffAccess,
): StaffRequest {
  const { settings, vault, sendServerMail, clock } = context;
  const { tableVersions, facets } = firm.dependencies;
  const callerSpecific = <T>(value: T): T => {
    facets.add("caller");
    for (const [table, version] of staffCaller.firm.dependencies.tableVersions)
      tableVersions.set(table, version);
    return value;
  };
  /** For values whose changes the reply cache can't notice. A reply that depends on them isn't cached. */
  const uncacheable = <T>(value: T): T => {
    firm.dependencies.isUncacheable = true;
    return value;
  };
  return {
    settings,
    vault,
    sendServerMail,
    firm,
    clock: {
      today: clock.today,
      attendanceDay: clock.attendanceDay,
      now: () => uncacheable(clock.now()),
      secondsFromNow: (seconds) => uncacheable(clock.secondsFromNow(seconds)),
    },
    staffInScope: () => {
      facets.add("scope");
      return resolveScope(firm.unrestricted, scope, id);
    },
    get caller() {
      return callerSpecific(staffCaller.caller);
    },
    get rights() {
      return callerSpecific(staffCaller.rights);
    },
    get sessionId() {
      return callerSpecific(staffCaller.sessionId);
    },
    get firmRecord() {
      return uncacheable(staffCaller.firmRecord);
    },
    get store() {
      return uncacheable(context.store);
    },
    get dailyAmounts() {
      return uncacheable(context.dailyAmounts);
    },
    get live() {
      return uncacheable(context.live);
    },
    get externalServices() {
      return uncacheable(context.externalServices);
    },
  };
}
