import { randomUUID } from "node:crypto";
import type { ServerContext } from "@server/api/defineHandlers";
import { canSignIn, listDisabledModules } from "@server/api/rights";
import { isActiveClient } from "@server/business/clients";
import type { TaskLogMetadata } from "@server/business/tasks";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { FirmLogEntry } from "@server/store/log";
import type { RecordOf } from "@server/store/tables";
import type { AgentRuleRecord, Firing } from "@server/store/tables/agents";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { parseMentions } from "@/rules/chat/parseMentions";
import { expiryStatus } from "@/rules/expiry/expiryStatus";
import { isOpen, OPEN_TASK_STATUSES } from "@/rules/tasks/isOpen";

/** What happened to a record, as agents know it. */
type Event = Pick<Firing, "triggerEvent" | "recordId" | "occasion" | "takenOff" | "commentId">;

function eventsIn(firm: UnrestrictedFirm, { action, actorId, entityId, metadata }: FirmLogEntry): Event[] {
  if (action === "taskComment.created") {
    const { id: commentId, taskId, body } = firm.getIncludingDeleted("taskComments", entityId!)!;
    const others = firm.list("staff").filter((member) => canSignIn(member) && member.id !== actorId);
    const isCalling = parseMentions(body, others).some((part) => typeof part !== "string");
    return isCalling ? [{ triggerEvent: "task.commentTagged", recordId: taskId, commentId }] : [];
  }
  if (!action.startsWith("task.") || !entityId) return [];
  const recordId = entityId;
  const { status, takenOff = [] }: TaskLogMetadata = metadata ? JSON.parse(metadata) : {};
  const events: Event[] = [];
  if (action === "task.created") events.push({ triggerEvent: "task.created", recordId });
  if (status) events.push({ triggerEvent: "task.statusChanged", recordId });
  if (status === "Completed") events.push({ triggerEvent: "task.completed", recordId });
  if (takenOff.length > 0) events.push({ triggerEvent: "task.unassigned", recordId, takenOff });
  return events;
}

/**
 * The agents that are on. One that was switched on while the server's clock was ahead would be silent until that day, so
 * it begins now.
 */
function watching(firm: UnrestrictedFirm, now: string, begin = now): AgentRuleRecord[] {
  return firm.list("agentRules").flatMap((rule) => {
    if (rule.since === null) return [];
    return rule.since <= now ? [rule] : [firm.write("agentRules", { ...rule, since: begin })];
  });
}

/** Whether the firm does without agents, or without what this one watches. */
export function isModuleOff(firm: UnrestrictedFirm, { module }: AgentRuleRecord): boolean {
  const off = listDisabledModules(firm);
  return off.has("agents") || off.has(module);
}

const setOff = (
  firm: UnrestrictedFirm,
  rule: AgentRuleRecord,
  at: string,
  actorId: string | null,
  event: Event,
) => firm.write("agentFirings", { ...event, id: randomUUID(), agentRuleId: rule.id, at, actorId, told: [] });

/** Sets off the agents that wait for what the log says. Answers in which firms. */
export function raiseLogged(
  { store, clock }: ServerContext,
  entries: readonly FirmLogEntry[],
): ReadonlySet<string> {
  const firms = new Set<string>();
  store.runInTransaction(() => {
    let hasNews = false;
    for (const entry of entries) {
      const firm = store.firm(entry.firm, { id: null, now: clock.now });
      for (const event of eventsIn(firm, entry)) {
        hasNews = true;
        for (const rule of watching(firm, clock.now(), entry.at)) {
          if (rule.triggerEvent !== event.triggerEvent || entry.at < rule.since!) continue;
          if (isModuleOff(firm, rule)) continue;
          setOff(firm, rule, entry.at, entry.actorId, event);
          firms.add(firm.id);
        }
      }
    }
    // Most entries are no news for any agent: to read these once more after a crash costs less than a write for each.
    if (hasNews) store.server.write("logReaders", { id: "agents", number: entries.at(-1)!.number });
  });
  return firms;
}

/** The records that agents watch from day to day. */
const WATCHED = {
  "task.overdue": "tasks",
  "dsc.expiringSoon": "dsc",
  "license.expiringSoon": "licenses",
} as const;
type DayEvent = keyof typeof WATCHED;

const isDayEvent = (triggerEvent: string): triggerEvent is DayEvent => triggerEvent in WATCHED;

/** The day that makes a record late, since its agent watches, or lets it end soon. */
function dueDay(record: RecordOf<(typeof WATCHED)[DayEvent]>, since: string, today: string) {
  if ("expiryDate" in record) {
    return expiryStatus(record.expiryDate, today) === "Expiring soon" ? record.expiryDate : undefined;
  }
  const { targetDate: day } = record;
  return day && day >= toIndianTime(since).day && day < today && isOpen(record) ? day : undefined;
}

/** What an agent tells of a record once only, and not at all while its client is inactive. */
function occasionOf(
  firm: UnrestrictedFirm,
  { id, since }: AgentRuleRecord,
  record: RecordOf<(typeof WATCHED)[DayEvent]>,
  today: string,
): string | undefined {
  const day = dueDay(record, since!, today);
  return day && isActiveClient(firm, record.clientId) ? `${id} ${record.id} ${day}` : undefined;
}

/** Whether what set an agent off still holds: a late task may be done before its mail can go out. */
export function isStillSo(
  firm: UnrestrictedFirm,
  rule: AgentRuleRecord,
  firing: Firing,
  today: string,
): boolean {
  const { triggerEvent, recordId, occasion } = firing;
  if (!occasion || !isDayEvent(triggerEvent)) return true;
  const record = firm.get(WATCHED[triggerEvent], recordId);
  return record !== undefined && occasionOf(firm, rule, record, today) === occasion;
}

/** Sets off the agents that wait for a day: once for each record and day. What couldn't go out yet is tried anew. */
export function raiseByDate({ clock }: ServerContext, firm: UnrestrictedFirm): void {
  const now = clock.now();
  // Also what doesn't hold any more is looked at again: it is given up then.
  for (const firing of firm.list("agentFirings")) {
    if (firing.isResting) firm.write("agentFirings", { ...firing, isResting: false });
  }
  const waiting = new Map(firm.list("agentFirings").map((firing) => [firing.occasion, firing]));
  for (const rule of watching(firm, now)) {
    const { triggerEvent } = rule;
    if (isModuleOff(firm, rule)) {
      // Once the module is back, nobody wants to hear of all that fell late meanwhile.
      firm.write("agentRules", { ...rule, since: now });
      continue;
    }
    if (!isDayEvent(triggerEvent)) continue;
    const told = new Set(firm.list("agentFireLog", { agentRuleId: rule.id }).map(({ occasion }) => occasion));
    const records =
      triggerEvent === "task.overdue"
        ? firm.list("tasks", { status: OPEN_TASK_STATUSES })
        : firm.list(WATCHED[triggerEvent]);
    for (const record of records) {
      const occasion = occasionOf(firm, rule, record, clock.today());
      if (!occasion) continue;
      const known = waiting.get(occasion);
      if (known) firm.write("agentFirings", { ...known, at: now });
      else if (!told.has(occasion))
        setOff(firm, rule, now, null, { triggerEvent, recordId: record.id, occasion });
    }
  }
}
