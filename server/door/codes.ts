import { randomUUID, timingSafeEqual } from "node:crypto";
import { Unsent } from "@server/mail/failures";
import type { Clock } from "@server/store/clock";
import { masked } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import { hashOf, newCode, newToken } from "@server/store/secrets";
import type { Recipient, SignInCode } from "@server/store/tables/platform";
import type { Output } from "@/contract/registry";
import type { Desk } from "./answers";
import { codeIsOver } from "./identities";

const HOUR_SECONDS = 60 * 60;
const DAY_SECONDS = 24 * HOUR_SECONDS;
const LIVES_SECONDS = 10 * 60;
const RESEND_AFTER_SECONDS = 45;
/** So long a code counts that never left: whoever tries on isn't kept out once mails go out again. */
const UNSENT_COUNTS_SECONDS = 60;
const WRONG_TRIES = 5;
const WRONG_TRIES_A_DAY = 50;
/** Anybody can have one sent to any address. Nobody alone uses up what is there for all. */
const REGISTRATIONS_AN_HOUR = { ofOneNetwork: 10, together: 1000 };

const PURPOSES: Record<SignInCode["purpose"], string> = {
  signIn: "sign in to Kavlo",
  register: "register your firm on Kavlo",
  stepUp: "confirm that it's you",
  portal: "open your client portal",
};

/** Stands between a challenge's id and what was sent for it, in a link's token. */
const BEFORE_LINK = ".";

type Asked = Pick<SignInCode, "purpose" | "identifier" | "deviceId" | "network">;

/**
 * Sends a one-time code to everybody who may be meant by an address or number: the one that is entered decides who it
 * was. They end those before for the same address, purpose and device.
 */
export async function sendCodes(
  desk: Desk,
  { purpose, identifier, deviceId, network }: Asked,
  recipients: readonly Recipient[],
): Promise<Output<"auth.requestOtp">> {
  const { store, clock } = desk;
  const { server } = store;
  const challengeId = randomUUID();
  const codes = new Set<string>();
  while (codes.size < recipients.length) codes.add(newCode());
  const sent = [...codes].map((code, index) => ({
    code,
    link: purpose === "portal" ? newToken() : undefined,
    ...recipients[index],
  }));
  const asked = server.together(() => {
    const before = server.list("signInCodes", { identifier });
    refuseBeyondBudget(desk, before, { purpose, deviceId, recipients });
    if (purpose === "register") refuseMoreRegistrations(desk, network);
    // Nobody asks again for a made-up address, so these are looked for.
    const abandoned =
      purpose === "register" ? server.list("signInCodes", { purpose }, ["", clock.in(-DAY_SECONDS)]) : [];
    for (const older of [...before, ...abandoned]) {
      if (older.used) continue;
      if (older.sentAt <= clock.in(-DAY_SECONDS)) server.forget("signInCodes", older.id);
      else if (older.identifier === identifier && older.purpose === purpose && older.deviceId === deviceId)
        server.write("signInCodes", { ...older, until: clock.now() });
    }
    return server.write("signInCodes", {
      id: challengeId,
      purpose,
      identifier,
      deviceId,
      network,
      recipients: sent.map(({ code, link, ...recipient }) => ({
        ...recipient,
        codeHash: hashOf(`${challengeId} ${code}`),
        linkHash: link && hashOf(link),
      })),
      sentAt: clock.now(),
      until: clock.in(LIVES_SECONDS),
      wrongTries: 0,
      used: false,
    });
  });
  const isOfOneFirm = new Set(recipients.map(({ firmId }) => firmId)).size === 1;
  for (const [place, { code, link, ...recipient }] of sent.entries()) {
    const token = link && `${challengeId}${BEFORE_LINK}${link}`;
    try {
      await tellCode(desk, { purpose, identifier, isOfOneFirm }, recipient, { code, token });
    } catch (error) {
      if (place === 0 && error instanceof Unsent) {
        server.write("signInCodes", { ...asked, sentAt: clock.in(UNSENT_COUNTS_SECONDS - HOUR_SECONDS) });
      }
      throw error;
    }
  }
  return {
    challengeId,
    maskedIdentifier: [...new Set(recipients.map(({ to }) => masked(to)))].join(" or "),
    expiresInSeconds: LIVES_SECONDS,
    resendAfterSeconds: RESEND_AFTER_SECONDS,
  };
}

async function tellCode(
  { store, send, settings }: Desk,
  { purpose, identifier, isOfOneFirm }: Omit<Asked, "deviceId"> & { isOfOneFirm: boolean },
  { to, firmId }: Recipient,
  { code, token }: { code: string; token?: string },
): Promise<void> {
  const { name: firm, status } = (firmId && store.server.get("firms", firmId)) || {};
  const ties = purpose === "signIn" && !isOfOneFirm && to === identifier && status === "active";
  const lines = [
    `${firm ? `${firm}: enter` : "Enter"} ${code} to ${PURPOSES[purpose]}. It works once, within ten minutes.`,
    to !== identifier && `It also confirms that the mobile number ${identifier} is yours.`,
    ties &&
      `Entering this code ties your address to ${firm?.replace(/\.$/, "")}. Ignore it if you don't work there.`,
    "If you didn't ask for it, nothing needs to be done.",
  ];
  await send({
    to: [to],
    subject: `${code} is your Kavlo code${firm ? ` for ${firm}` : ""}`,
    text: lines.filter(Boolean).join("\n\n"),
    button:
      token && settings.portalAddress
        ? { label: "Open the portal", address: withToken(settings.portalAddress, token) }
        : undefined,
  });
}

function withToken(portalAddress: string, token: string): string {
  const address = new URL(portalAddress);
  address.searchParams.set("token", token);
  return address.href;
}

type Challenge = Pick<SignInCode, "purpose" | "deviceId"> & { recipients: readonly Recipient[] };

/**
 * The codes that share one budget. Strangers make up as many device ids as they like, so all devices count as one on
 * which not everybody who is meant has entered a code before. One that they did has a budget of its own: nobody else
 * can use it up and keep its user out.
 */
function sharingBudget(
  sent: readonly SignInCode[],
  { purpose, deviceId, recipients }: Challenge,
): SignInCode[] {
  const entered = new Set(
    sent.flatMap((code) => (code.used ? `${code.deviceId} ${code.recipients[0]?.userId}` : [])),
  );
  const isKnown = (device: string) => recipients.every(({ userId }) => entered.has(`${device} ${userId}`));
  const isAlike = (device: string) => (isKnown(deviceId) ? device === deviceId : !isKnown(device));
  return sent.filter((code) => code.purpose === purpose && isAlike(code.deviceId));
}

function refuseBeyondBudget(desk: Desk, sent: readonly SignInCode[], challenge: Challenge): void {
  const { codesInTenMinutes } = desk.settings;
  const shared = sharingBudget(sent, challenge);
  const own = shared.filter(({ deviceId }) => deviceId === challenge.deviceId);
  refuseBeyond(desk, own, { most: codesInTenMinutes, seconds: LIVES_SECONDS });
  refuseBeyond(desk, shared, { most: 2 * codesInTenMinutes, seconds: HOUR_SECONDS, isShared: true });
  refuseMoreGuesses(desk, shared);
}

function refuseMoreGuesses(desk: Desk, shared: readonly SignInCode[]): void {
  const guesses = shared.flatMap((code) => Array<SignInCode>(code.wrongTries).fill(code));
  const what = "Too many wrong codes were entered.";
  refuseBeyond(desk, guesses, { most: WRONG_TRIES_A_DAY, seconds: DAY_SECONDS, isShared: true, what });
}

function refuseMoreRegistrations(desk: Desk, network: string | undefined): void {
  const { ofOneNetwork, together } = REGISTRATIONS_AN_HOUR;
  const lastHour = [desk.clock.in(-HOUR_SECONDS), desk.clock.now()] as const;
  const asked = desk.store.server.list("signInCodes", { purpose: "register" }, lastHour);
  const what = "Too many firms were registered from where you are.";
  const near = asked.filter((code) => network && code.network === network);
  refuseBeyond(desk, near, { most: ofOneNetwork, seconds: HOUR_SECONDS, what });
  refuseBeyond(desk, asked, { most: together, seconds: HOUR_SECONDS });
}

interface Limit {
  most: number;
  seconds: number;
  /** Whether it is other devices that may have reached it. */
  isShared?: boolean;
  what?: string;
}

/**
 * Refuses one more than so many in that time, and says when the oldest no longer counts. What was sent while the server's
 * clock was ahead never counts: it would keep people out until that day.
 */
function refuseBeyond(
  { clock }: Desk,
  newestFirst: readonly SignInCode[],
  { most, seconds, isShared, what = "Too many codes were asked for." }: Limit,
): void {
  const since = clock.in(-seconds);
  const now = clock.now();
  const oldest = newestFirst.filter(({ sentAt }) => sentAt <= now)[most - 1];
  if (!oldest || oldest.sentAt <= since) return;
  const retryAfterSeconds = Math.ceil((Date.parse(oldest.sentAt) - Date.parse(since)) / 1000);
  const otherwise = isShared ? ", or use a device on which you have signed in before" : "";
  throw new Refusal("rate_limited", `${what} Try again in ${inWords(retryAfterSeconds)}${otherwise}.`, {
    retryAfterSeconds,
  });
}

function inWords(seconds: number): string {
  const minutes = Math.ceil(seconds / 60);
  if (minutes > 90) return `${Math.ceil(minutes / 60)} hours`;
  return minutes === 1 ? "1 minute" : `${minutes} minutes`;
}

/** One that was sent while the server's clock was ahead would be open until that day, and its wrong tries count for nothing. */
const isOpen = (clock: Clock, sent: SignInCode | undefined, purpose: string): sent is SignInCode =>
  sent?.purpose === purpose && !sent.used && sent.sentAt <= clock.now() && sent.until > clock.now();

interface Entered {
  challengeId: string;
  code: string;
  purpose: SignInCode["purpose"];
  deviceId: string;
}

/** Checks a code and spends it. Answers who got it. */
export function checkCode(desk: Desk, { challengeId, code, purpose, deviceId }: Entered): Recipient {
  const { store, clock } = desk;
  const { server } = store;
  const sent = server.get("signInCodes", challengeId);
  if (!isOpen(clock, sent, purpose) || sent.deviceId !== deviceId || sent.wrongTries >= WRONG_TRIES) {
    throw codeIsOver();
  }
  const others = server.list("signInCodes", { identifier: sent.identifier });
  refuseMoreGuesses(desk, sharingBudget(others, sent));
  const hash = Buffer.from(hashOf(`${challengeId} ${code}`));
  const recipient = sent.recipients.find(({ codeHash }) => timingSafeEqual(Buffer.from(codeHash), hash));
  if (!recipient) {
    server.write("signInCodes", { ...sent, wrongTries: sent.wrongTries + 1 });
    throw new Refusal("validation_failed", "That code isn't right. Check it and try again.");
  }
  return spend(desk, sent, recipient, deviceId);
}

/** Checks the token of a link that was mailed with a code, and spends both. It works on any device: mail is read on the phone. */
export function checkLink(
  desk: Desk,
  { token, purpose, deviceId }: Pick<Entered, "purpose" | "deviceId"> & { token: string },
): Recipient {
  const [challengeId, link = ""] = token.split(BEFORE_LINK);
  const sent = desk.store.server.get("signInCodes", challengeId);
  const recipient =
    isOpen(desk.clock, sent, purpose) && sent.recipients.find(({ linkHash }) => linkHash === hashOf(link));
  if (!recipient) throw new Refusal("validation_failed", "This link no longer works. Ask for a new code.");
  return spend(desk, sent, recipient, deviceId);
}

function spend(
  { store: { server }, clock }: Desk,
  sent: SignInCode,
  recipient: SignInCode["recipients"][number],
  deviceId: string,
): Recipient {
  server.together(() => {
    for (const other of server.list("signInCodes", { identifier: sent.identifier })) {
      const isReplaced =
        other.used && other.deviceId === deviceId && other.recipients[0]?.userId === recipient.userId;
      const isCounted = other.wrongTries > 0 && other.sentAt > clock.in(-DAY_SECONDS);
      if (isReplaced && !isCounted) server.forget("signInCodes", other.id);
    }
    // The last one stays: by it the device is known, and whose the address is.
    server.write("signInCodes", { ...sent, deviceId, recipients: [recipient], used: true });
  });
  return recipient;
}
