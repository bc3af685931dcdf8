import { randomUUID, timingSafeEqual } from "node:crypto";
import type { Output } from "@/contract/registry";
import type { Desk } from "./answers";
import { masked } from "./identifiers";
import type { SignInCode } from "./records";
import { Refusal } from "./refusal";
import { hashOf, newCode } from "./secrets";

const LIVES_SECONDS = 10 * 60;
const RESEND_AFTER_SECONDS = 45;
const WRONG_TRIES = 5;

const PURPOSES: Record<SignInCode["purpose"], string> = {
  signIn: "sign in to Kavlo",
  register: "register your firm on Kavlo",
  stepUp: "confirm that it's you",
};

type Wanted = Pick<SignInCode, "purpose" | "identifier" | "deviceId">;

/** Sends a one-time code. It ends every older one for the same address and purpose. */
export function sendCode(
  { store, clock, settings, send }: Desk,
  { purpose, identifier, deviceId }: Wanted,
): Output<"auth.requestOtp"> {
  const { server } = store;
  const code = newCode();
  const challengeId = randomUUID();
  server.together(() => {
    const sent = server.list("signInCodes", { identifier });
    const recent = sent.filter(({ sentAt }) => sentAt > clock.in(-LIVES_SECONDS));
    if (recent.length >= settings.codesInTenMinutes) {
      const oldest = Date.parse(recent[settings.codesInTenMinutes - 1].sentAt);
      const retryAfterSeconds = Math.ceil((oldest - Date.parse(clock.in(-LIVES_SECONDS))) / 1000);
      const minutes = Math.ceil(retryAfterSeconds / 60);
      throw new Refusal(
        "rate_limited",
        `Too many codes were asked for. Try again in ${minutes} ${minutes === 1 ? "minute" : "minutes"}.`,
        { retryAfterSeconds },
      );
    }
    for (const older of sent) {
      if (!recent.includes(older)) server.forget("signInCodes", older.id);
      else if (older.purpose === purpose && !older.used)
        server.write("signInCodes", { ...older, used: true });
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
  server.write("signInCodes", { ...sent, used: true });
  return sent.identifier;
}
