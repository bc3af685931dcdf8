import { setImmediate } from "node:timers/promises";
import { mailFrom } from "@server/business/mailing";
import type { Desk } from "@server/door/answers";
import { LoginRefused } from "@server/mail/failures";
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
/** So many in a row, and their mailbox is given up. One alone may have been bad luck. */
const MOST_IN_VAIN = 2;

type Post = (
  account: EmailAccountRecord | undefined,
  mail: Parameters<typeof mailFrom>[3],
) => Promise<string | undefined>;

/**
 * Sends mails, and answers what went wrong. Once a mailbox has kept all others waiting in vain, or lets nobody in, the
 * rest of its mails fail at once, for the same reason.
 */
function openPost(desk: Desk, firm: WholeFirm): Post {
  const givenUp = new Map<string | undefined, string>();
  const inVain = new Map<string | undefined, number>();
  return async (account, mail) => {
    const place = account?.id;
    const reason = givenUp.get(place);
    if (reason) return reason;
    const begun = Date.parse(desk.clock.now());
    try {
      await mailFrom(desk, firm, account, mail);
      inVain.delete(place);
      return undefined;
    } catch (error) {
      const problem = explain(error);
      const isLong = Date.parse(desk.clock.now()) - begun > LONG_MS;
      const times = isLong ? (inVain.get(place) ?? 0) + 1 : 0;
      inVain.set(place, times);
      if (times === MOST_IN_VAIN || error instanceof LoginRefused) givenUp.set(place, problem);
      return problem;
    }
  };
}

/** Sends what a firm's agents were set off for, one mail after another, until `isEnded`. */
export async function sendFirings(desk: Desk, firm: WholeFirm, isEnded: () => boolean): Promise<void> {
  const post = openPost(desk, firm);
  while (!isEnded()) {
    const firing = firm.find("agentFirings", {});
    if (!firing) return;
    const rule = firm.get("agentRules", firing.agentRuleId);
    const subject = rule && subjectOf(firm, rule, firing, desk.clock.today());
    // Deleted or switched off meanwhile, or given another event: its message would be wrong for this one.
    const isOver = !rule?.since || firing.at < rule.since || isModuleOff(firm, rule);
    if (isOver || !subject) firm.forget("agentFirings", firing.id);
    else await fire(desk, firm, { firing, rule, subject }, post, isEnded);
    // There may be thousands, and others want an answer meanwhile.
    await setImmediate();
  }
}

interface Fired {
  firing: Firing;
  rule: AgentRuleRecord;
  subject: Subject;
}

async function fire(
  desk: Desk,
  firm: WholeFirm,
  fired: Fired,
  post: Post,
  isEnded: () => boolean,
): Promise<void> {
  const { firing, rule, subject } = fired;
  const { subject: title, body } = rule;
  if (!title?.trim() || !body?.trim()) return finish(firm, fired, [], ["This agent has no message yet."]);

  const { people, problems } = recipientsOf(firm, rule, subject);
  const firmName = desk.store.server.get("firms", firm.id)?.name ?? "";
  const valueFor = valuesFor(firm, { firmName, writerId: rule.savedById, subject, firing });
  const [account] = firm.list("emailAccounts", { userId: rule.savedById });
  let { told } = firing;
  for (const { name, address } of people) {
    if (told.some((before) => before.address === address)) continue;
    if (isEnded()) return;
    // Whoever switches it off while it writes to many wants no further mail.
    if (!firm.get("agentRules", rule.id)?.since) break;
    const filled = (text: string) => fillMessage(text, (token) => valueFor(token, name));
    const problem = await post(account, { to: [address], subject: filled(title), text: filled(body) });
    told = [...told, { address, ...(problem && { problem }) }];
    // Whoever has his mail gets no second one, should the server stop before the others have theirs.
    firm.write("agentFirings", { ...firing, told });
  }
  finish(firm, fired, told, problems);
}

function explain(error: unknown): string {
  if (error instanceof Refusal) return error.message;
  console.error(error);
  return "An unexpected error occurred.";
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
