import { randomUUID } from "node:crypto";
import type { ServerContext } from "@server/api/defineHandlers";
import { canSignIn, listDisabledModules } from "@server/api/rights";
import { isActiveClient } from "@server/business/clients";
import type { TaskLogMetadata } from "@server/business/tasks";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { FirmLogEntry } from "@server/store/log";
import type { RecordOf } from "@server/store/tables";
import type { AgentRuleRecord, PendingAgentMail } from "@server/store/tables/agents";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { parseMentions } from "@/rules/chat/parseMentions";
import { expiryStatus } from "@/rules/expiry/expiryStatus";
import { isOpen, OPEN_TASK_STATUSES } from "@/rules/tasks/isOpen";

type AgentEvent = Pick<PendingAgentMail, "triggerEvent" | "recordId" | "occasion" | "takenOff" | "commentId">;

/** One log entry can contain several events: a completed task also has a changed status. */
function listLoggedEvents(
  firm: UnrestrictedFirm,
  { action, actorId, entityId, metadata }: FirmLogEntry,
): AgentEvent[] {
  if (action === "taskComment.created") {
    const { id: commentId, taskId, body } = firm.getIncludingDeleted("taskComments", entityId!)!;
    const otherMembers = firm.list("staff").filter((member) => canSignIn(member) && member.id !== actorId);
    const hasMention = parseMentions(body, otherMembers).some((part) => typeof part !== "string");
    return hasMention ? [{ triggerEvent: "task.commentTagged", recordId: taskId, commentId }] : [];
  }
  if (!action.startsWith("task.") || !entityId) return [];
  const recordId = entityId;
  const { status, takenOff = [] }: TaskLogMetadata = metadata ? JSON.parse(metadata) : {};
  const events: AgentEvent[] = [];
  if (action === "task.created") events.push({ triggerEvent: "task.created", recordId });
  if (status) events.push({ triggerEvent: "task.statusChanged", recordId });
  if (status === "Completed") events.push({ triggerEvent: "task.completed", recordId });
  if (takenOff.length > 0) events.push({ triggerEvent: "task.unassigned", recordId, takenOff });
  return events;
}

/**
 * Lists the agents that are switched on. If the server's clock was ahead when an agent was switched on, its `since` is
 * in the future. `replaceFutureSinceWith` replaces it, because the agent would do nothing until that time.
 */
function listActiveAgentRules(
  firm: UnrestrictedFirm,
  now: string,
  replaceFutureSinceWith = now,
): AgentRuleRecord[] {
  return firm.list("agentRules").flatMap((rule) => {
    if (rule.since === null) return [];
    return rule.since <= now
      ? [rule]
      : [firm.write("agentRules", { ...rule, since: replaceFutureSinceWith })];
  });
}

/** Whether the firm has disabled all agents, or the module that this agent watches. */
export function isModuleDisabled(firm: UnrestrictedFirm, { module }: AgentRuleRecord): boolean {
  const disabledModules = listDisabledModules(firm);
  return disabledModules.has("agents") || disabledModules.has(module);
}

const addPendingMail = (
  firm: UnrestrictedFirm,
  rule: AgentRuleRecord,
  at: string,
  actorId: string | null,
  event: AgentEvent,
) => firm.write("agentFirings", { ...event, id: randomUUID(), agentRuleId: rule.id, at, actorId, told: [] });

/** Triggers the agents that watch for the events in these log entries. Returns the ids of the firms concerned. */
export function triggerAgentsByLog(
  { store, clock }: ServerContext,
  entries: readonly FirmLogEntry[],
): ReadonlySet<string> {
  const firmIds = new Set<string>();
  store.runInTransaction(() => {
    let hasEvents = false;
    for (const entry of entries) {
      const firm = store.firm(entry.firm, { id: null, now: clock.now });
      for (const event of listLoggedEvents(firm, entry)) {
        hasEvents = true;
        for (const rule of listActiveAgentRules(firm, clock.now(), entry.at)) {
          if (rule.triggerEvent !== event.triggerEvent || entry.at < rule.since!) continue;
          if (isModuleDisabled(firm, rule)) continue;
          addPendingMail(firm, rule, entry.at, entry.actorId, event);
          firmIds.add(firm.id);
        }
      }
    }
    // Most entries contain no event. Reading them again after a crash is cheaper than saving the position each time.
    if (hasEvents) store.server.write("logReaders", { id: "agents", number: entries.at(-1)!.number });
  });
  return firmIds;
}

/** The events that depend on a date instead of a log entry, with the table that contains the date. */
const DATE_EVENT_TABLES = {
  "task.overdue": "tasks",
  "dsc.expiringSoon": "dsc",
  "license.expiringSoon": "licenses",
} as const;
type DateEvent = keyof typeof DATE_EVENT_TABLES;

const isDateEvent = (triggerEvent: string): triggerEvent is DateEvent => triggerEvent in DATE_EVENT_TABLES;

/**
 * Returns the due date of an overdue task, or the expiry date of a DSC or license that expires soon. Undefined for
 * other records, and for tasks that were due before the agent was switched on (`since`).
 */
function findReminderDate(
  record: RecordOf<(typeof DATE_EVENT_TABLES)[DateEvent]>,
  since: string,
  today: string,
) {
  if ("expiryDate" in record) {
    return expiryStatus(record.expiryDate, today) === "Expiring soon" ? record.expiryDate : undefined;
  }
  const { targetDate } = record;
  return targetDate && targetDate >= toIndianTime(since).day && targetDate < today && isOpen(record)
    ? targetDate
    : undefined;
}

/**
 * Returns a text that identifies a reminder, stored as `occasion`, because an agent sends each reminder only once.
 * Undefined if the record needs no reminder now, or if its client is inactive.
 */
function findReminderKey(
  firm: UnrestrictedFirm,
  { id, since }: AgentRuleRecord,
  record: RecordOf<(typeof DATE_EVENT_TABLES)[DateEvent]>,
  today: string,
): string | undefined {
  const date = findReminderDate(record, since!, today);
  return date && isActiveClient(firm, record.clientId) ? `${id} ${record.id} ${date}` : undefined;
}

/**
 * Whether the reason for a mail still applies. An overdue task, for example, may be completed before its reminder can
 * be sent.
 */
export function isStillRelevant(
  firm: UnrestrictedFirm,
  rule: AgentRuleRecord,
  pendingMail: PendingAgentMail,
  today: string,
): boolean {
  const { triggerEvent, recordId, occasion } = pendingMail;
  if (!occasion || !isDateEvent(triggerEvent)) return true;
  const record = firm.get(DATE_EVENT_TABLES[triggerEvent], recordId);
  return record !== undefined && findReminderKey(firm, rule, record, today) === occasion;
}

/** Triggers the agents that send reminders, and lets unsent mails of earlier days be tried again. */
export function triggerAgentsByDate({ clock }: ServerContext, firm: UnrestrictedFirm): void {
  const now = clock.now();
  // Outdated reminders are included here, because `sendPendingMails` deletes them instead of sending them.
  for (const pendingMail of firm.list("agentFirings")) {
    if (pendingMail.isResting) firm.write("agentFirings", { ...pendingMail, isResting: false });
  }
  const pendingMailsByOccasion = new Map(
    firm.list("agentFirings").map((pendingMail) => [pendingMail.occasion, pendingMail]),
  );
  for (const rule of listActiveAgentRules(firm, now)) {
    const { triggerEvent } = rule;
    if (isModuleDisabled(firm, rule)) {
      // When the module is enabled again, the agent ignores tasks that became overdue before.
      firm.write("agentRules", { ...rule, since: now });
      continue;
    }
    if (!isDateEvent(triggerEvent)) continue;
    const reportedOccasions = new Set(
      firm.list("agentFireLog", { agentRuleId: rule.id }).map(({ occasion }) => occasion),
    );
    const records =
      triggerEvent === "task.overdue"
        ? firm.list("tasks", { status: OPEN_TASK_STATUSES })
        : firm.list(DATE_EVENT_TABLES[triggerEvent]);
    for (const record of records) {
      const occasion = findReminderKey(firm, rule, record, clock.today());
      if (!occasion) continue;
      const existingPendingMail = pendingMailsByOccasion.get(occasion);
      if (existingPendingMail) firm.write("agentFirings", { ...existingPendingMail, at: now });
      else if (!reportedOccasions.has(occasion))
        addPendingMail(firm, rule, now, null, { triggerEvent, recordId: record.id, occasion });
    }
  }
}
