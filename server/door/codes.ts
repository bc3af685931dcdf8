import { randomUUID, timingSafeEqual } from "node:crypto";
import type { Clock } from "@server/store/clock";
import { masked } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import { hashOf, newCode } from "@server/store/secrets";
import type { SignInCode } from "@server/store/tables/platform";
import type { Output } from "@/contract/registry";
import type { Desk } from "./answers";

const LIVES_SECONDS = 10 * 60;
const RESEND_AFTER_SECONDS = 45;
const WRONG_TRIES = 5;
const DAY_SECONDS = 24 * 60 * 60;

const PURPOSES: Record<SignInCode["purpose"], string> = {
  signIn: "sign in to Kavlo",
  register: "register your firm on Kavlo",
  stepUp: "confirm that it's you",
};

type Wanted = Pick<SignInCode, "purpose" | "identifier" | "deviceId">;

/** Sends a one-time code. It ends the one before for the same address, purpose and device. */
export function sendCode(desk: Desk, { purpose, identifier, deviceId }: Wanted): Output<"auth.requestOtp"> {
  const { store, clock, send } = desk;
  const { server } = store;
  const code = newCode();
  const challengeId = randomUUID();
  server.together(() => {
    const sent = server.list("signInCodes", { identifier });
    refuseBeyondBudget(desk, sent, { purpose, deviceId });
    for (const older of sent) {
      if (older.used) continue;
      if (older.sentAt <= clock.in(-DAY_SECONDS)) server.forget("signInCodes", older.id);
      else if (older.purpose === purpose && older.deviceId === deviceId)
        server.write("signInCodes", { ...older, until: clock.now() });
    }
    server.write("signInCodes", {
      id: challengeId,
      purpose,
      identifier,
      deviceId,
      codeHash: hashOf(`${challengeId} ${code}`),
      sentAt: clock.now(),
      until: clock.in(LIVES_SECONDS),
      wrongTries: 0,
      used: false,
    });
  });
  send({
    to: identifier,
    subject: `${code} is your Kavlo code`,
    text: `Enter ${code} to ${PURPOSES[purpose]}. It works once, within ten minutes.\n\nIf you didn't ask for it, nothing needs to be done.`,
  });
  return {
    challengeId,
    maskedIdentifier: masked(identifier),
    expiresInSeconds: LIVES_SECONDS,
    resendAfterSeconds: RESEND_AFTER_SECONDS,
  };
}

/**
 * Strangers make up as many device ids as they like. So all devices that never brought a right code for this address
 * share one budget for the day, which leaves them 50 guesses at a million codes. A device that did bring one has a
 * budget of its own: nobody else can use it up and keep its user out.
 */
function refuseBeyondBudget(
  { clock, settings: { codesInTenMinutes } }: Desk,
  sent: SignInCode[],
  { purpose, deviceId }: Pick<Wanted, "purpose" | "deviceId">,
): void {
  const known = new Set(sent.filter(({ used }) => used).map((code) => code.deviceId));
  const alike = sent.filter((code) => code.purpose === purpose);
  const own = alike.filter((code) => code.deviceId === deviceId);
  refuseBeyond(clock, own, codesInTenMinutes, LIVES_SECONDS);
  const shared = known.has(deviceId) ? own : alike.filter((code) => !known.has(code.deviceId));
  const unanswered = shared.filter(({ used }) => !used);
  const elsewhere = ", or use a device on which you have signed in before";
  refuseBeyond(clock, unanswered, 2 * codesInTenMinutes, DAY_SECONDS, elsewhere);
}

/** Refuses one more than so many in that time, and says when the oldest no longer counts. */
function refuseBeyond(clock: Clock, sent: SignInCode[], most: number, seconds: number, wayOut = ""): void {
  const since = clock.in(-seconds);
  const recent = sent.filter(({ sentAt }) => sentAt > since);
  if (recent.length < most) return;
  const retryAfterSeconds = Math.ceil((Date.parse(recent[most - 1].sentAt) - Date.parse(since)) / 1000);
  throw new Refusal(
    "rate_limited",
    `Too many codes were asked for. Try again in ${inWords(retryAfterSeconds)}${wayOut}.`,
    { retryAfterSeconds },
  );
}

function inWords(seconds: number): string {
  const minutes = Math.ceil(seconds / 60);
  if (minutes > 90) return `${Math.ceil(minutes / 60)} hours`;
  return minutes === 1 ? "1 minute" : `${minutes} minutes`;
}

interface Entered {
  challengeId: string;
  code: string;
  purpose: SignInCode["purpose"];
  deviceId: string;
}

/** Checks a code and spends it. Answers the address that it went to. */
export function checkCode({ store, clock }: Desk, { challengeId, code, purpose, deviceId }: Entered): string {
  const { server } = store;
  const sent = server.get("signInCodes", challengeId);
  const isOpen =
    sent?.purpose === purpose && sent.deviceId === deviceId && !sent.used && sent.until > clock.now();
  if (!isOpen || sent.wrongTries >= WRONG_TRIES) {
    throw new Refusal("validation_failed", "This code no longer works. Ask for a new one.");
  }
  const isRight = timingSafeEqual(Buffer.from(sent.codeHash), Buffer.from(hashOf(`${challengeId} ${code}`)));
  if (!isRight) {
    server.write("signInCodes", { ...sent, wrongTries: sent.wrongTries + 1 });
    throw new Refusal("validation_failed", "That code isn't right. Check it and try again.");
  }
  const { identifier } = sent;
  server.together(() => {
    const earlier = server.list("signInCodes", { identifier }).filter((other) => other.deviceId === deviceId);
    for (const { id, used } of earlier) if (used) server.forget("signInCodes", id);
    // The last one stays: by it the device is known.
    server.write("signInCodes", { ...sent, used: true });
  });
  return identifier;
}
