import { setImmediate } from "node:timers/promises";
import { mailFrom } from "@server/business/mailing";
import type { Desk } from "@server/door/answers";
import { LoginRefused, tooSlow, Unreachable } from "@server/mail/failures";
import type { WholeFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { AgentRuleRecord, FireLogRecord, Firing } from "@server/store/tables/agents";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";
import { fillMessage } from "@/rules/agents/fillMessage";
import { recipientLabels, ruleName } from "@/rules/agents/labels";
import { isModuleOff } from "./events";
import { valuesFor } from "./placeholders";
import { recipientsOf } from "./recipients";
import { type Subject, subjectOf } from "./subjects";

/** A mail that fails after so long has kept the others waiting. */
const LONG_MS = 5000;
const DAY_MS = 24 * 60 * 60 * 1000;

/** Mailboxes that nothing is sent from for a while, by their sealed passwords: a new one opens them. */
export type ClosedMailboxes = Map<string, Refusal>;

interface Post {
  closed: ClosedMailboxes;
  isEnded: () => boolean;
}

/** Sends a mail, and answers what went wrong. A mailbox that lets nobody in, or keeps the others waiting, is closed. */
async function post(
  desk: Desk,
  firm: WholeFirm,
  closed: ClosedMailboxes,
  account: EmailAccountRecord | undefined,
  mail: Parameters<typeof mailFrom>[3],
): Promise<Refusal | undefined> {
  const reason = account && closed.get(account.sealed);
  if (reason) return reason;
  const begun = Date.parse(desk.clock.now());
  try {
    await mailFrom(desk, firm, account, mail);
    return undefined;
  } catch (error) {
    const refusal = refusalOf(error);
    const isLong = Date.parse(desk.clock.now()) - begun > LONG_MS;
    if (account && (refusal instanceof LoginRefused || refusal instanceof Unreachable)) {
      closed.set(account.sealed, refusal);
    } else if (account && isLong) {
      closed.set(account.sealed, tooSlow(account.emailAddress));
    }
    return refusal;
  }
}

/**
 * Sends what a firm's agents were set off for, one mail after another, until it has ended. What should go from a mailbox
 * that can't be reached stays, for the next time.
 */
export async function sendFirings(desk: Desk, firm: WholeFirm, { closed, isEnded }: Post): Promise<void> {
  const left = new Set<string>();
  while (true) {
    const waiting = firm.list("agentFirings").filter(({ id }) => !left.has(id));
    if (waiting.length === 0) return;
    for (const firing of waiting) {
      if (isEnded()) return;
      const rule = firm.get("agentRules", firing.agentRuleId);
      const subject = rule && subjectOf(firm, rule, firing, desk.clock.today());
      // Deleted or switched off meanwhile, or given another event: its message would be wrong for this one.
      const isOver = !rule?.since || firing.at < rule.since || isModuleOff(firm, rule);
      if (isOver || !subject) firm.forget("agentFirings", firing.id);
      else if (!(await fire(desk, firm, { firing, rule, subject }, { closed, isEnded }))) left.add(firing.id);
      // There may be thousands, and others want an answer meanwhile.
      await setImmediate();
    }
  }
}

interface Fired {
  firing: Firing;
  rule: AgentRuleRecord;
  subject: Subject;
}

/** Writes to everybody whom it concerns. Answers whether that is done. */
async function fire(desk: Desk, firm: WholeFirm, fired: Fired, { closed, isEnded }: Post): Promise<boolean> {
  const { firing, rule, subject } = fired;
  const { subject: title, body } = rule;
  if (!title?.trim() || !body?.trim()) {
    finish(firm, fired, [], ["This agent has no message yet."]);
    return true;
  }

  const { people, problems } = recipientsOf(firm, rule, subject);
  const firmName = desk.store.server.get("firms", firm.id)?.name ?? "";
  const valueFor = valuesFor(firm, { firmName, writerId: rule.savedById, subject, firing });
  const [account] = firm.list("emailAccounts", { userId: rule.savedById });
  let { told } = firing;
  for (const { name, address } of people) {
    if (told.some((before) => before.address === address)) continue;
    if (isEnded()) return false;
    // Whoever switches it off while it writes to many wants no further mail.
    if (!firm.get("agentRules", rule.id)?.since) break;
    const filled = (text: string) => fillMessage(text, (token) => valueFor(token, name));
    const mail = { to: [address], subject: filled(title), text: filled(body) };
    const refusal = await post(desk, firm, closed, account, mail);
    // After a day in vain, the agents' history says why.
    const isFresh = Date.parse(desk.clock.now()) - Date.parse(firing.at) < DAY_MS;
    if (refusal instanceof Unreachable && isFresh) return false;
    told = [...told, { address, ...(refusal && { problem: refusal.message }) }];
    // Whoever has his mail gets no second one, should the server stop before the others have theirs.
    firm.write("agentFirings", { ...firing, told });
  }
  finish(firm, fired, told, problems);
  return true;
}

function refusalOf(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  console.error(error);
  return new Refusal("server_error", "An unexpected error occurred.");
}

/** Says in the agents' log what came of it. */
function finish(
  firm: WholeFirm,
  { firing, rule, subject }: Fired,
  told: Firing["told"],
  missed: readonly string[],
): void {
  const recipientCount = told.filter(({ problem }) => !problem).length;
  const problems = [...new Set([...missed, ...told.flatMap(({ problem }) => problem ?? [])])];
  if (told.length === 0 && problems.length === 0) problems.push("There is nobody to write to.");
  let status: FireLogRecord["status"] = problems.length > 0 ? "partial" : "success";
  if (recipientCount === 0) status = told.length > 0 ? "failed" : "skipped";
  firm.together(() => {
    firm.write("agentFireLog", {
      id: firing.id,
      agentRuleId: rule.id,
      clientId: subject.clientId,
      module: rule.module,
      triggerEvent: firing.triggerEvent,
      entityLabel: subject.name,
      recipientCount,
      status,
      errorMessage: problems.join(" ") || null,
      channel: "email",
      ruleLabel: ruleName(rule),
      recipientLabel: recipientLabels(rule.recipientRoles),
      createdAt: firing.at,
      ...(firing.occasion && { occasion: firing.occasion }),
    });
    firm.forget("agentFirings", firing.id);
  });
}
