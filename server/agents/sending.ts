import { setImmediate } from "node:timers/promises";
import { isDeepStrictEqual } from "node:util";
import type { ServerContext } from "@server/api/defineHandlers";
import { getGrantedScope, getStaffRights } from "@server/api/rights";
import { sendFirmMail } from "@server/business/mailing";
import { Later, LoginRefused, tooSlow, Unreachable, Unsent } from "@server/mail/failures";
import type { UnrestrictedFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { AgentRuleRecord, FireLogRecord, Firing } from "@server/store/tables/agents";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";
import { fillPlaceholders } from "@/rules/agents/fillPlaceholders";
import { recipientLabels, ruleName } from "@/rules/agents/labels";
import { isModuleOff, isStillSo } from "./events";
import { valuesFor } from "./placeholders";
import { recipientsOf } from "./recipients";
import { type Subject, subjectOf } from "./subjects";

/** A mail that fails after so long has kept the others waiting. */
const LONG_MS = 5000;
/** A mailbox that has sent enough takes nothing for a whole day, and what waits for it is older than that. */
const TWO_DAYS_MS = 2 * 24 * 60 * 60 * 1000;
const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

const STILL_WAITS = " This mail still waits.";

/** What nothing is sent from for a while: mailboxes, by their sealed passwords, and the server's own post, by the firm. */
export type ClosedMailboxes = Map<string, Refusal>;

interface Post {
  closed: ClosedMailboxes;
  isEnded: () => boolean;
}

/** Sends a mail, and answers what went wrong. A mailbox that takes none now, or keeps the others waiting, is closed. */
async function post(
  context: ServerContext,
  firm: UnrestrictedFirm,
  closed: ClosedMailboxes,
  { account, answersTo }: Writer,
  mail: Parameters<typeof sendFirmMail>[3],
): Promise<Refusal | undefined> {
  const { sealed, emailAddress } = account ?? {
    sealed: firm.id,
    emailAddress: context.settings.senderAddress,
  };
  const reason = closed.get(sealed);
  if (reason) return reason;
  const begun = Date.parse(context.clock.now());
  try {
    await sendFirmMail(context, firm, account, mail, { fallbackReplyTo: answersTo });
    return undefined;
  } catch (error) {
    const refusal = refusalOf(error);
    const isLong = Date.parse(context.clock.now()) - begun > LONG_MS;
    if (refusal instanceof Unreachable || refusal instanceof LoginRefused) closed.set(sealed, refusal);
    else if (isLong) closed.set(sealed, tooSlow(emailAddress));
    return refusal;
  }
}

/**
 * Sends what a firm's agents were set off for, one mail after another, until it has ended. What can't go out yet stays, for
 * the next time.
 */
export async function sendFirings(
  context: ServerContext,
  firm: UnrestrictedFirm,
  { closed, isEnded }: Post,
): Promise<void> {
  const left = new Set<string>();
  while (true) {
    const waiting = firm.list("agentFirings").filter(({ id, isResting }) => !isResting && !left.has(id));
    if (waiting.length === 0) return;
    for (const firing of waiting) {
      if (isEnded()) return;
      const today = context.clock.today();
      const rule = firm.get("agentRules", firing.agentRuleId);
      const subject = rule && subjectOf(firm, rule, firing, today);
      // Deleted or switched off meanwhile, or given another event: its message would be wrong for this one.
      const isOver = !rule?.since || firing.at < rule.since || isModuleOff(firm, rule);
      if (isOver || !subject || !isStillSo(firm, rule, firing, today)) giveUp(firm, firing);
      else if (!(await fire(context, firm, { firing, rule, subject }, { closed, isEnded })))
        left.add(firing.id);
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

interface Writer {
  account?: EmailAccountRecord;
  /** Where answers go that the firm's address doesn't take. */
  answersTo?: string;
}

/** An agent writes from the mailbox of who saved it last, as long as he may change it: else from the firm's address. */
function writerOf(firm: UnrestrictedFirm, { savedById: userId }: AgentRuleRecord): Writer {
  const writer = firm.get("staff", userId);
  const canChange = writer && getGrantedScope(getStaffRights(firm, writer), "agents:edit");
  return canChange ? { account: firm.list("emailAccounts", { userId })[0], answersTo: writer.email } : {};
}

/** Writes to everybody whom it concerns. Answers whether that is done. */
async function fire(
  context: ServerContext,
  firm: UnrestrictedFirm,
  fired: Fired,
  { closed, isEnded }: Post,
): Promise<boolean> {
  const { firing, rule, subject } = fired;
  const { subject: title, body } = rule;
  if (!title?.trim() || !body?.trim()) {
    writeDown(firm, fired, { told: [], problems: ["This agent has no message yet."], isDone: true });
    return true;
  }

  const { people, problems } = recipientsOf(firm, rule, subject);
  const firmName = context.store.server.get("firms", firm.id)?.name ?? "";
  const valueFor = valuesFor(firm, { firmName, writerId: rule.savedById, subject, firing });
  const age = Date.parse(context.clock.now()) - Date.parse(firing.at);
  let { told } = firing;
  const unsent: Unsent[] = [];
  for (const { name, address } of people) {
    if (told.some((before) => before.address === address)) continue;
    if (isEnded()) return false;
    // Whoever switches it off while it writes to many wants no further mail.
    if (!firm.get("agentRules", rule.id)?.since) break;
    const filled = (text: string) => fillPlaceholders(text, (token) => valueFor(token, name));
    const mail = { to: [address], subject: filled(title), text: filled(body) };
    const refusal = await post(context, firm, closed, writerOf(firm, rule), mail);
    // What follows from the day is tried again each morning, as long as it holds.
    if (refusal instanceof Unsent && (firing.occasion || canRetrySoon(refusal, age))) {
      unsent.push(refusal);
      continue;
    }
    told = [...told, { address, ...(refusal && { problem: refusal.message }) }];
    // Whoever has his mail gets no second one, should the server stop before the others have theirs.
    writeDown(firm, fired, { told, problems });
  }
  const isDone = unsent.length === 0;
  const isResting = !isDone && !unsent.some((refusal) => canRetrySoon(refusal));
  const reasons = unsent.map(({ message }) => message + STILL_WAITS);
  writeDown(firm, fired, { told, problems: [...problems, ...reasons], isDone, isResting });
  return isDone;
}

/** Whether a mail may go out soon, or once its sender's mailbox is connected anew. */
const canRetrySoon = (refusal: Unsent, age = 0): boolean =>
  refusal instanceof LoginRefused ? age < WEEK_MS : refusal instanceof Later && age < TWO_DAYS_MS;

function refusalOf(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  console.error(error);
  return new Refusal("server_error", "An unexpected error occurred.");
}

interface Outcome extends Pick<Firing, "told" | "isResting"> {
  problems: readonly string[];
  isDone?: boolean;
}

/** Says in the agents' history what has come of it so far. */
function writeDown(
  firm: UnrestrictedFirm,
  { firing, rule, subject }: Fired,
  { told, problems: others, isDone = false, isResting = false }: Outcome,
): void {
  const recipientCount = told.filter(({ problem }) => !problem).length;
  const problems = [...new Set([...others, ...told.flatMap(({ problem }) => problem ?? [])])];
  if (isDone && told.length === 0 && problems.length === 0) problems.push("There is nobody to write to.");
  let status: FireLogRecord["status"] = problems.length > 0 ? "partial" : "success";
  if (recipientCount === 0) status = isDone && told.length === 0 ? "skipped" : "failed";
  const entry = {
    id: firing.id,
    agentRuleId: rule.id,
    clientId: subject.clientId,
    module: rule.module,
    triggerEvent: firing.triggerEvent,
    entityLabel: subject.name,
    recipientCount,
    status,
    errorMessage: problems.join(" ") || null,
    channel: "email" as const,
    ruleLabel: ruleName(rule),
    recipientLabel: recipientLabels(rule.recipientRoles),
    createdAt: firing.at,
    // Of what nobody has heard yet, the agent may begin again.
    ...(firing.occasion && (isDone || told.length > 0) && { occasion: firing.occasion }),
  };
  firm.runInTransaction(() => {
    if (!isDeepStrictEqual(firm.get("agentFireLog", entry.id), entry)) firm.write("agentFireLog", entry);
    if (isDone) firm.deletePermanently("agentFirings", firing.id);
    else firm.write("agentFirings", { ...firing, told, isResting });
  });
}

/** Forgets what doesn't hold any more. What went out before, and why the rest didn't, stays in the history. */
function giveUp(firm: UnrestrictedFirm, { id }: Firing): void {
  firm.runInTransaction(() => {
    const entry = firm.get("agentFireLog", id);
    const errorMessage = entry?.errorMessage?.replaceAll(STILL_WAITS, "");
    if (entry && errorMessage) firm.write("agentFireLog", { ...entry, errorMessage });
    firm.deletePermanently("agentFirings", id);
  });
}
