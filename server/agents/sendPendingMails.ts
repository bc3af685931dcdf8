import { setImmediate } from "node:timers/promises";
import { isDeepStrictEqual } from "node:util";
import type { ServerContext } from "@server/api/defineHandlers";
import { getGrantedScope, getStaffRights } from "@server/api/rights";
import { sendFirmMail } from "@server/business/mailing";
import {
  createTimeoutError,
  MailLoginError,
  MailNotSentError,
  MailServiceUnavailableError,
  TemporaryMailError,
} from "@server/mail/mailErrors";
import type { UnrestrictedFirm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { AgentRuleRecord, FireLogRecord, PendingAgentMail } from "@server/store/tables/agents";
import type { EmailAccountRecord } from "@server/store/tables/emailAccounts";
import { fillPlaceholders } from "@/rules/agents/fillPlaceholders";
import { recipientLabels, ruleName } from "@/rules/agents/labels";
import { createPlaceholderResolver } from "./placeholders";
import { findRecipients } from "./recipients";
import { isModuleDisabled, isStillRelevant } from "./triggerAgents";
import { findWatchedRecord, type WatchedRecord } from "./watchedRecords";

/** If a mail fails after more than this time, its mailbox is paused, because all other mails had to wait. */
const SLOW_FAILURE_MS = 5000;
/** Longer than a day, because mail servers can refuse all mails for a day after too many were sent. */
const MAX_RETRY_MS = 2 * 24 * 60 * 60 * 1000;
const MAX_WAIT_FOR_PASSWORD_MS = 7 * 24 * 60 * 60 * 1000;

const WAITING_NOTE = " Kavlo will try to send this mail again.";

/**
 * Mailboxes from which nothing is sent for now, with the reason. The key is the mailbox's encrypted password, so that a
 * new password ends the pause. For the server's own address, it is the firm's id, because each firm has its own limit.
 */
export type PausedMailboxes = Map<string, Refusal>;

interface SendingState {
  pausedMailboxes: PausedMailboxes;
  isStopped: () => boolean;
}

/**
 * Sends a mail and returns the error if this fails. Pauses the mailbox if it accepts no mails now, or if the failure
 * took long.
 */
async function sendMail(
  context: ServerContext,
  firm: UnrestrictedFirm,
  pausedMailboxes: PausedMailboxes,
  { account, fallbackReplyTo }: Sender,
  mail: Parameters<typeof sendFirmMail>[3],
): Promise<Refusal | undefined> {
  const { sealed: mailboxKey, emailAddress } = account ?? {
    sealed: firm.id,
    emailAddress: context.settings.senderAddress,
  };
  const pauseReason = pausedMailboxes.get(mailboxKey);
  if (pauseReason) return pauseReason;
  const startedAt = Date.parse(context.clock.now());
  try {
    await sendFirmMail(context, firm, account, mail, { fallbackReplyTo });
    return undefined;
  } catch (error) {
    const refusal = toRefusal(error);
    const isSlow = Date.parse(context.clock.now()) - startedAt > SLOW_FAILURE_MS;
    if (refusal instanceof MailServiceUnavailableError || refusal instanceof MailLoginError)
      pausedMailboxes.set(mailboxKey, refusal);
    else if (isSlow) pausedMailboxes.set(mailboxKey, createTimeoutError(emailAddress));
    return refusal;
  }
}

/**
 * Sends the mails of a firm's triggered agents, one after another. Mails that can't be sent yet stay stored for the
 * next call.
 */
export async function sendPendingMails(
  context: ServerContext,
  firm: UnrestrictedFirm,
  { pausedMailboxes, isStopped }: SendingState,
): Promise<void> {
  const postponedIds = new Set<string>();
  while (true) {
    const pendingMails = firm
      .list("agentFirings")
      .filter(({ id, isResting }) => !isResting && !postponedIds.has(id));
    if (pendingMails.length === 0) return;
    for (const pendingMail of pendingMails) {
      if (isStopped()) return;
      const today = context.clock.today();
      const rule = firm.get("agentRules", pendingMail.agentRuleId);
      const record = rule && findWatchedRecord(firm, rule, pendingMail, today);
      // Since it was triggered, the agent may have been deleted, switched off, or changed to watch for another event.
      const isObsolete = !rule?.since || pendingMail.at < rule.since || isModuleDisabled(firm, rule);
      if (isObsolete || !record || !isStillRelevant(firm, rule, pendingMail, today))
        cancelPendingMail(firm, pendingMail);
      else if (
        !(await sendPendingMail(context, firm, { pendingMail, rule, record }, { pausedMailboxes, isStopped }))
      )
        postponedIds.add(pendingMail.id);
      // There may be thousands of mails, so let the server answer requests in between.
      await setImmediate();
    }
  }
}

interface PendingMailDetails {
  pendingMail: PendingAgentMail;
  rule: AgentRuleRecord;
  record: WatchedRecord;
}

interface Sender {
  /** Without an account, mails are sent from the server's own address. */
  account?: EmailAccountRecord;
  /** Gets the replies to mails from the server's own address, if the firm has no address for replies. */
  fallbackReplyTo?: string;
}

/** The user who last saved the agent is the sender, unless they can't change agents any more. */
function findSender(firm: UnrestrictedFirm, { savedById: userId }: AgentRuleRecord): Sender {
  const user = firm.get("staff", userId);
  const canEditAgents = user && getGrantedScope(getStaffRights(firm, user), "agents:edit");
  return canEditAgents
    ? { account: firm.list("emailAccounts", { userId })[0], fallbackReplyTo: user.email }
    : {};
}

/** Sends an agent's mail to each recipient. Returns false if some mails must be tried again later. */
async function sendPendingMail(
  context: ServerContext,
  firm: UnrestrictedFirm,
  details: PendingMailDetails,
  { pausedMailboxes, isStopped }: SendingState,
): Promise<boolean> {
  const { pendingMail, rule, record } = details;
  const { subject, body } = rule;
  if (!subject?.trim() || !body?.trim()) {
    saveProgress(firm, details, { told: [], problems: ["This agent has no message yet."], isDone: true });
    return true;
  }

  const { recipients, problems } = findRecipients(firm, rule, record);
  const firmName = context.store.server.get("firms", firm.id)?.name ?? "";
  const resolvePlaceholder = createPlaceholderResolver(firm, {
    firmName,
    savedById: rule.savedById,
    record,
    pendingMail,
  });
  const ageMs = Date.parse(context.clock.now()) - Date.parse(pendingMail.at);
  let { told } = pendingMail;
  const unsentMails: MailNotSentError[] = [];
  for (const { name, address } of recipients) {
    if (told.some((previous) => previous.address === address)) continue;
    if (isStopped()) return false;
    // The agent may be switched off while it writes to many recipients.
    if (!firm.get("agentRules", rule.id)?.since) break;
    const fillText = (text: string) => fillPlaceholders(text, (token) => resolvePlaceholder(token, name));
    const mail = { to: [address], subject: fillText(subject), text: fillText(body) };
    const refusal = await sendMail(context, firm, pausedMailboxes, findSender(firm, rule), mail);
    // Only reminders have an `occasion`. They are tried again each morning until they are outdated.
    if (refusal instanceof MailNotSentError && (pendingMail.occasion || canRetrySoon(refusal, ageMs))) {
      unsentMails.push(refusal);
      continue;
    }
    told = [...told, { address, ...(refusal && { problem: refusal.message }) }];
    // Saved after each mail: if the server stops now, this recipient won't get the mail a second time.
    saveProgress(firm, details, { told, problems });
  }
  const isDone = unsentMails.length === 0;
  const isResting = !isDone && !unsentMails.some((refusal) => canRetrySoon(refusal));
  const unsentProblems = unsentMails.map(({ message }) => message + WAITING_NOTE);
  saveProgress(firm, details, { told, problems: [...problems, ...unsentProblems], isDone, isResting });
  return isDone;
}

/**
 * Whether to try a mail again in some minutes: after a temporary failure, or while its sender's mailbox waits for a new
 * password.
 */
const canRetrySoon = (refusal: MailNotSentError, ageMs = 0): boolean =>
  refusal instanceof MailLoginError
    ? ageMs < MAX_WAIT_FOR_PASSWORD_MS
    : refusal instanceof TemporaryMailError && ageMs < MAX_RETRY_MS;

function toRefusal(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  console.error(error);
  return new Refusal("server_error", "An unexpected error occurred.");
}

/** `told` lists the addresses to which the mail was sent. `isResting` postpones all others to the next morning. */
interface Progress extends Pick<PendingAgentMail, "told" | "isResting"> {
  problems: readonly string[];
  isDone?: boolean;
}

/** Updates the entry in the agents' history, and deletes the pending mail once it was sent to all recipients. */
function saveProgress(
  firm: UnrestrictedFirm,
  { pendingMail, rule, record }: PendingMailDetails,
  { told, problems: otherProblems, isDone = false, isResting = false }: Progress,
): void {
  const recipientCount = told.filter(({ problem }) => !problem).length;
  const problems = [...new Set([...otherProblems, ...told.flatMap(({ problem }) => problem ?? [])])];
  if (isDone && told.length === 0 && problems.length === 0)
    problems.push("No mail was sent, because there was no recipient.");
  let status: FireLogRecord["status"] = problems.length > 0 ? "partial" : "success";
  if (recipientCount === 0) status = isDone && told.length === 0 ? "skipped" : "failed";
  const entry = {
    id: pendingMail.id,
    agentRuleId: rule.id,
    clientId: record.clientId,
    module: rule.module,
    triggerEvent: pendingMail.triggerEvent,
    entityLabel: record.name,
    recipientCount,
    status,
    errorMessage: problems.join(" ") || null,
    channel: "email" as const,
    ruleLabel: ruleName(rule),
    recipientLabel: recipientLabels(rule.recipientRoles),
    createdAt: pendingMail.at,
    // An entry with this `occasion` prevents a second reminder. So the field is left out while no recipient has got the
    // mail and it will be tried again.
    ...(pendingMail.occasion && (isDone || told.length > 0) && { occasion: pendingMail.occasion }),
  };
  firm.runInTransaction(() => {
    if (!isDeepStrictEqual(firm.get("agentFireLog", entry.id), entry)) firm.write("agentFireLog", entry);
    if (isDone) firm.deletePermanently("agentFirings", pendingMail.id);
    else firm.write("agentFirings", { ...pendingMail, told, isResting });
  });
}

/**
 * Deletes a pending mail that isn't needed any more. Its entry in the history stays, but no longer says that the mail
 * waits.
 */
function cancelPendingMail(firm: UnrestrictedFirm, { id }: PendingAgentMail): void {
  firm.runInTransaction(() => {
    const entry = firm.get("agentFireLog", id);
    const errorMessage = entry?.errorMessage?.replaceAll(WAITING_NOTE, "");
    if (entry && errorMessage) firm.write("agentFireLog", { ...entry, errorMessage });
    firm.deletePermanently("agentFirings", id);
  });
}
