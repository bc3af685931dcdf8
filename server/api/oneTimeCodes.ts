import { randomUUID, timingSafeEqual } from "node:crypto";
import { MailNotSentError } from "@server/mail/mailErrors";
import type { Clock } from "@server/store/clock";
import { maskEmailOrMobile } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import { createOneTimeCode, createToken, hashSecret } from "@server/store/secrets";
import type { CodeRecipient, SignInCode } from "@server/store/tables/platform";
import type { Output } from "@/contract/registry";
import { createExpiredCodeRefusal } from "./accountLookup";
import type { ServerContext } from "./defineHandlers";

const HOUR_SECONDS = 60 * 60;
const DAY_SECONDS = 24 * HOUR_SECONDS;
const CODE_LIFETIME_SECONDS = 10 * 60;
const RESEND_AFTER_SECONDS = 45;
/**
 * How long a code that couldn't be sent counts towards the limits. If it counted for an hour, users who try again and
 * again would still be refused when mails can be sent again.
 */
const UNSENT_CODE_COUNTS_SECONDS = 60;
const MAX_WRONG_TRIES = 5;
const MAX_WRONG_TRIES_PER_DAY = 50;
/**
 * Registration codes can be requested for any address. The limit per network keeps one person from using up the total.
 */
const MAX_REGISTRATIONS_PER_HOUR = { perNetwork: 10, total: 1000 };

const PURPOSE_TEXT: Record<SignInCode["purpose"], string> = {
  signIn: "sign in to Kavlo",
  register: "register your firm on Kavlo",
  stepUp: "confirm that it's you",
  portal: "open your client portal",
};

/** Separates the challenge id from the secret in the token of a link. */
const LINK_SEPARATOR = ".";

type CodeRequest = Pick<SignInCode, "purpose" | "identifier" | "deviceId" | "network">;

/**
 * Sends a different code to each person who may own the address or number. The code that is entered shows who it was.
 * Earlier codes for the same identifier, purpose and device become invalid.
 */
export async function sendOneTimeCodes(
  context: ServerContext,
  { purpose, identifier, deviceId, network }: CodeRequest,
  recipients: readonly CodeRecipient[],
): Promise<Output<"auth.requestOtp">> {
  const { store, clock } = context;
  const { server } = store;
  const challengeId = randomUUID();
  const codes = new Set<string>();
  while (codes.size < recipients.length) codes.add(createOneTimeCode());
  const newCodes = [...codes].map((code, index) => ({
    code,
    link: purpose === "portal" ? createToken() : undefined,
    ...recipients[index],
  }));
  const codeRecord = server.runInTransaction(() => {
    const earlierCodes = server.list("signInCodes", { identifier });
    checkCodeLimits(context, earlierCodes, { purpose, deviceId, recipients });
    if (purpose === "register") checkRegistrationLimits(context, network);
    // Also delete expired codes of invented addresses, for which nobody ever requests a second code.
    const abandoned =
      purpose === "register"
        ? server.list("signInCodes", { purpose }, ["", clock.secondsFromNow(-DAY_SECONDS)])
        : [];
    for (const olderCode of [...earlierCodes, ...abandoned]) {
      if (olderCode.used) continue;
      if (olderCode.sentAt <= clock.secondsFromNow(-DAY_SECONDS))
        server.deletePermanently("signInCodes", olderCode.id);
      else if (
        olderCode.identifier === identifier &&
        olderCode.purpose === purpose &&
        olderCode.deviceId === deviceId
      )
        server.write("signInCodes", { ...olderCode, until: clock.now() });
    }
    return server.write("signInCodes", {
      id: challengeId,
      purpose,
      identifier,
      deviceId,
      network,
      recipients: newCodes.map(({ code, link, ...recipient }) => ({
        ...recipient,
        codeHash: hashSecret(`${challengeId} ${code}`),
        linkHash: link && hashSecret(link),
      })),
      sentAt: clock.now(),
      until: clock.secondsFromNow(CODE_LIFETIME_SECONDS),
      wrongTries: 0,
      used: false,
    });
  });
  const isSingleFirm = new Set(recipients.map(({ firmId }) => firmId)).size === 1;
  for (const [index, { code, link, ...recipient }] of newCodes.entries()) {
    const token = link && `${challengeId}${LINK_SEPARATOR}${link}`;
    try {
      await sendCode(context, { purpose, identifier, isSingleFirm }, recipient, { code, token });
    } catch (error) {
      if (index === 0 && error instanceof MailNotSentError) {
        server.write("signInCodes", {
          ...codeRecord,
          sentAt: clock.secondsFromNow(UNSENT_CODE_COUNTS_SECONDS - HOUR_SECONDS),
        });
      }
      throw error;
    }
  }
  return {
    challengeId,
    maskedIdentifier: [...new Set(recipients.map(({ to }) => maskEmailOrMobile(to)))].join(" or "),
    expiresInSeconds: CODE_LIFETIME_SECONDS,
    resendAfterSeconds: RESEND_AFTER_SECONDS,
  };
}

async function sendCode(
  { store, sendServerMail, settings }: ServerContext,
  { purpose, identifier, isSingleFirm }: Omit<CodeRequest, "deviceId"> & { isSingleFirm: boolean },
  { to, firmId }: CodeRecipient,
  { code, token }: { code: string; token?: string },
): Promise<void> {
  const { name: firmName, status } = (firmId && store.server.get("firms", firmId)) || {};
  const linksToFirm = purpose === "signIn" && !isSingleFirm && to === identifier && status === "active";
  const lines = [
    `${firmName ? `${firmName}: enter` : "Enter"} ${code} to ${PURPOSE_TEXT[purpose]}. The code works once, within ten minutes.`,
    to !== identifier &&
      `By entering this code, you also confirm that the mobile number ${identifier} is yours.`,
    linksToFirm &&
      `By entering this code, you confirm that you work at ${firmName?.replace(/\.$/, "")}. If you don't work there, ignore this mail.`,
    "If you didn't request this code, you can ignore this mail.",
  ];
  await sendServerMail({
    to: [to],
    subject: `${code} is your Kavlo code${firmName ? ` for ${firmName}` : ""}`,
    text: lines.filter(Boolean).join("\n\n"),
    button:
      token && settings.portalAddress
        ? { label: "Open the portal", address: portalLink(settings.portalAddress, token) }
        : undefined,
  });
}

function portalLink(portalAddress: string, token: string): string {
  const address = new URL(portalAddress);
  address.searchParams.set("token", token);
  return address.href;
}

type Challenge = Pick<SignInCode, "purpose" | "deviceId"> & { recipients: readonly CodeRecipient[] };

/**
 * Lists the codes that count towards the same limit as those of this device. A device has a limit of its own if all
 * recipients have signed in on it before, so that nobody else can use up that limit. All unknown devices share one
 * limit, because an attacker can invent any number of device ids.
 */
function listCodesCountedForDevice(
  sentCodes: readonly SignInCode[],
  { purpose, deviceId, recipients }: Challenge,
): SignInCode[] {
  const verifiedDevices = new Set(
    sentCodes.flatMap((code) => (code.used ? `${code.deviceId} ${code.recipients[0]?.userId}` : [])),
  );
  const isKnown = (device: string) =>
    recipients.every(({ userId }) => verifiedDevices.has(`${device} ${userId}`));
  const sharesLimit = (device: string) => (isKnown(deviceId) ? device === deviceId : !isKnown(device));
  return sentCodes.filter((code) => code.purpose === purpose && sharesLimit(code.deviceId));
}

function checkCodeLimits(
  context: ServerContext,
  sentCodes: readonly SignInCode[],
  challenge: Challenge,
): void {
  const { codesInTenMinutes } = context.settings;
  const codesInLimit = listCodesCountedForDevice(sentCodes, challenge);
  const deviceCodes = codesInLimit.filter(({ deviceId }) => deviceId === challenge.deviceId);
  checkRateLimit(context, deviceCodes, { maximum: codesInTenMinutes, seconds: CODE_LIFETIME_SECONDS });
  checkRateLimit(context, codesInLimit, {
    maximum: 2 * codesInTenMinutes,
    seconds: HOUR_SECONDS,
    isShared: true,
  });
  checkWrongTryLimit(context, codesInLimit);
}

function checkWrongTryLimit(context: ServerContext, codesInLimit: readonly SignInCode[]): void {
  const wrongTries = codesInLimit.flatMap((code) => Array<SignInCode>(code.wrongTries).fill(code));
  const reason = "Too many wrong codes were entered.";
  checkRateLimit(context, wrongTries, {
    maximum: MAX_WRONG_TRIES_PER_DAY,
    seconds: DAY_SECONDS,
    isShared: true,
    reason,
  });
}

function checkRegistrationLimits(context: ServerContext, network: string | undefined): void {
  const { perNetwork, total } = MAX_REGISTRATIONS_PER_HOUR;
  const lastHour = [context.clock.secondsFromNow(-HOUR_SECONDS), context.clock.now()] as const;
  const registrations = context.store.server.list("signInCodes", { purpose: "register" }, lastHour);
  const reason = "Too many firms were registered from your network.";
  const fromNetwork = registrations.filter((code) => network && code.network === network);
  checkRateLimit(context, fromNetwork, { maximum: perNetwork, seconds: HOUR_SECONDS, reason });
  checkRateLimit(context, registrations, { maximum: total, seconds: HOUR_SECONDS });
}

interface RateLimit {
  maximum: number;
  seconds: number;
  /** Whether other devices may have used up the limit. */
  isShared?: boolean;
  reason?: string;
}

/**
 * Refuses if there were `maximum` codes in the last `seconds`, and shows when to try again. Ignores codes with a future
 * timestamp, from when the server's clock was wrong: they would block the user until that time.
 */
function checkRateLimit(
  { clock }: ServerContext,
  newestFirst: readonly SignInCode[],
  { maximum, seconds, isShared, reason = "Too many codes were requested." }: RateLimit,
): void {
  const since = clock.secondsFromNow(-seconds);
  const now = clock.now();
  const oldest = newestFirst.filter(({ sentAt }) => sentAt <= now)[maximum - 1];
  if (!oldest || oldest.sentAt <= since) return;
  const retryAfterSeconds = Math.ceil((Date.parse(oldest.sentAt) - Date.parse(since)) / 1000);
  const advice = isShared ? ", or use a device on which you have signed in before" : "";
  throw new Refusal("rate_limited", `${reason} Try again in ${formatDuration(retryAfterSeconds)}${advice}.`, {
    retryAfterSeconds,
  });
}

function formatDuration(seconds: number): string {
  const minutes = Math.ceil(seconds / 60);
  if (minutes > 90) return `${Math.ceil(minutes / 60)} hours`;
  return minutes === 1 ? "1 minute" : `${minutes} minutes`;
}

/**
 * Codes with a future timestamp, from when the server's clock was wrong, aren't usable. They would stay valid until
 * that time, and their wrong tries wouldn't count.
 */
const isUsableCode = (
  clock: Clock,
  sentCode: SignInCode | undefined,
  purpose: string,
): sentCode is SignInCode =>
  sentCode?.purpose === purpose &&
  !sentCode.used &&
  sentCode.sentAt <= clock.now() &&
  sentCode.until > clock.now();

interface EnteredCode {
  challengeId: string;
  code: string;
  purpose: SignInCode["purpose"];
  deviceId: string;
}

/** Checks a code and marks it as used. Returns the recipient to whom it was sent. */
export function redeemCode(
  context: ServerContext,
  { challengeId, code, purpose, deviceId }: EnteredCode,
): CodeRecipient {
  const { store, clock } = context;
  const { server } = store;
  const sentCode = server.get("signInCodes", challengeId);
  if (
    !isUsableCode(clock, sentCode, purpose) ||
    sentCode.deviceId !== deviceId ||
    sentCode.wrongTries >= MAX_WRONG_TRIES
  ) {
    throw createExpiredCodeRefusal();
  }
  const allCodes = server.list("signInCodes", { identifier: sentCode.identifier });
  checkWrongTryLimit(context, listCodesCountedForDevice(allCodes, sentCode));
  const hash = Buffer.from(hashSecret(`${challengeId} ${code}`));
  const recipient = sentCode.recipients.find(({ codeHash }) => timingSafeEqual(Buffer.from(codeHash), hash));
  if (!recipient) {
    server.write("signInCodes", { ...sentCode, wrongTries: sentCode.wrongTries + 1 });
    throw new Refusal("validation_failed", "That code isn't right. Check it and try again.");
  }
  return markAsUsed(context, sentCode, recipient, deviceId);
}

/**
 * Checks the token of a link in a mail, and marks the link and its code as used. The link works on any device, because
 * users often read their mail on the phone.
 */
export function redeemLink(
  context: ServerContext,
  { token, purpose, deviceId }: Pick<EnteredCode, "purpose" | "deviceId"> & { token: string },
): CodeRecipient {
  const [challengeId, link = ""] = token.split(LINK_SEPARATOR);
  const sentCode = context.store.server.get("signInCodes", challengeId);
  const recipient =
    isUsableCode(context.clock, sentCode, purpose) &&
    sentCode.recipients.find(({ linkHash }) => linkHash === hashSecret(link));
  if (!recipient) throw new Refusal("validation_failed", "This link no longer works. Ask for a new code.");
  return markAsUsed(context, sentCode, recipient, deviceId);
}

function markAsUsed(
  { store: { server }, clock }: ServerContext,
  sentCode: SignInCode,
  recipient: SignInCode["recipients"][number],
  deviceId: string,
): CodeRecipient {
  server.runInTransaction(() => {
    for (const otherCode of server.list("signInCodes", { identifier: sentCode.identifier })) {
      const isReplaced =
        otherCode.used &&
        otherCode.deviceId === deviceId &&
        otherCode.recipients[0]?.userId === recipient.userId;
      const countsTowardsLimit =
        otherCode.wrongTries > 0 && otherCode.sentAt > clock.secondsFromNow(-DAY_SECONDS);
      if (isReplaced && !countsTowardsLimit) server.deletePermanently("signInCodes", otherCode.id);
    }
    // The latest used code is kept. It proves that the device is known, and to whom the address or number belongs.
    server.write("signInCodes", { ...sentCode, deviceId, recipients: [recipient], used: true });
  });
  return recipient;
}
