import { randomUUID } from "node:crypto";
import type { TaskNews } from "@server/business/tasks";
import type { Desk } from "@server/door/answers";
import { maySignIn, modulesOff } from "@server/door/rights";
import { inIndia } from "@server/store/clock";
import type { WholeFirm } from "@server/store/firm";
import type { FollowedEntry } from "@server/store/log";
import type { AgentRuleRecord, Firing } from "@server/store/tables/agents";
import { parseMentions } from "@/rules/chat/parseMentions";
import { expiryStatus } from "@/rules/expiry/expiryStatus";
import { OPEN } from "@/rules/tasks/isOpen";

/** What happened to a record, as agents know it. */
type Event = Pick<Firing, "triggerEvent" | "recordId" | "occasion" | "takenOff" | "commentId">;

function eventsIn(firm: WholeFirm, { action, actorId, entityId, metadata }: FollowedEntry): Event[] {
  if (action === "taskComment.created") {
    const { id: commentId, taskId, body } = firm.recall("taskComments", entityId!)!;
    const others = firm.list("staff").filter((member) => maySignIn(member) && member.id !== actorId);
    const isCalling = parseMentions(body, others).some((part) => typeof part !== "string");
    return isCalling ? [{ triggerEvent: "task.commentTagged", recordId: taskId, commentId }] : [];
  }
  if (!action.startsWith("task.") || !entityId) return [];
  const recordId = entityId;
  const { status, takenOff = [] }: TaskNews = metadata ? JSON.parse(metadata) : {};
  const events: Event[] = [];
  if (action === "task.created") events.push({ triggerEvent: "task.created", recordId });
  if (status) events.push({ triggerEvent: "task.statusChanged", recordId });
  if (status === "Completed") events.push({ triggerEvent: "task.completed", recordId });
  if (takenOff.length > 0) events.push({ triggerEvent: "task.unassigned", recordId, takenOff });
  return events;
}

const watching = (firm: WholeFirm) => firm.list("agentRules").filter(({ since }) => since !== null);

/** Whether the firm does without agents, or without what this one watches. */
export function isModuleOff(firm: WholeFirm, { module }: AgentRuleRecord): boolean {
  const off = modulesOff(firm);
  return off.has("agents") || off.has(module);
}

const setOff = (firm: WholeFirm, rule: AgentRuleRecord, at: string, actorId: string | null, event: Event) =>
  firm.write("agentFirings", { ...event, id: randomUUID(), agentRuleId: rule.id, at, actorId, told: [] });

/** Sets off the agents that wait for what the log says. Answers in which firms. */
export function raiseLogged({ store, clock }: Desk, entries: readonly FollowedEntry[]): ReadonlySet<string> {
  const firms = new Set<string>();
  store.together(() => {
    let hasNews = false;
    for (const entry of entries) {
      const firm = store.firm(entry.firm, { id: null, now: clock.now });
      for (const event of eventsIn(firm, entry)) {
        hasNews = true;
        for (const rule of watching(firm)) {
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

/** What has fallen late since an agent watches, or ends soon, with the day that makes it so. */
function dueFor(firm: WholeFirm, { triggerEvent, since }: AgentRuleRecord, today: string) {
  const from = inIndia(since!).day;
  const endsSoon = ({ expiryDate }: { expiryDate: string }) =>
    expiryStatus(expiryDate, today) === "Expiring soon";
  switch (triggerEvent) {
    case "task.overdue":
      return firm
        .list("tasks", { status: OPEN })
        .flatMap(({ id, targetDate: day }) => (day && day >= from && day < today ? [{ id, day }] : []));
    case "dsc.expiringSoon":
      return firm
        .list("dsc")
        .filter(endsSoon)
        .map(({ id, expiryDate: day }) => ({ id, day }));
    case "license.expiringSoon":
      return firm
        .list("licenses")
        .filter(endsSoon)
        .map(({ id, expiryDate: day }) => ({ id, day }));
    default:
      return [];
  }
}

/** Sets off the agents that wait for a day: once for each record and day. */
export function raiseByDate({ clock }: Desk, firm: WholeFirm): void {
  const now = clock.now();
  for (const rule of watching(firm)) {
    if (isModuleOff(firm, rule)) {
      // Once the module is back, nobody wants to hear of all that fell late meanwhile.
      firm.write("agentRules", { ...rule, since: now });
      continue;
    }
    const known = [...firm.list("agentFireLog", { agentRuleId: rule.id }), ...firm.list("agentFirings")];
    const told = new Set(known.map(({ occasion }) => occasion));
    for (const { id: recordId, day } of dueFor(firm, rule, clock.today())) {
      const occasion = `${rule.id} ${recordId} ${day}`;
      if (told.has(occasion)) continue;
      setOff(firm, rule, now, null, { triggerEvent: rule.triggerEvent, recordId, occasion });
    }
  }
}
