import type { TenantApprovalStatus } from "@/contract/choices/auth";
import { own, table } from "./table";

/** A firm that signed up. */
export interface FirmRecord {
  id: string;
  name: string;
  /** The member of its staff who registered it. */
  ownerId: string;
  registeredAt: string;
  status: TenantApprovalStatus;
  rejectionReason: string | null;
  /** What its roles have rights on, or had until the firm took them away. What comes later is new to it. */
  modules: readonly string[];
  /**
   * The last days on which each of the daily jobs was done that shall never be repeated, in the order in which they came:
   * a clock that was wrong for a while brings days from another year.
   */
  doneOn?: Record<string, readonly string[]>;
}

/** Somebody who reviews the firms that sign up and belongs to none. */
export interface Administrator {
  id: string;
  email: string;
}

/** Who gets a one-time code, by the ids of the session that it opens. */
export interface Recipient extends Pick<Session, "userId" | "firmId"> {
  /** The e-mail address or the mobile number where it goes. */
  to: string;
}

/** One-time codes on their way. */
export interface SignInCode {
  id: string;
  purpose: "signIn" | "register" | "stepUp" | "portal";
  /** The e-mail address or the mobile number by which they were asked for. */
  identifier: string;
  /** Each has a code of his own, and in the portal a link that does the same. Once one was used, only he is left. */
  recipients: (Recipient & { codeHash: string; linkHash?: string })[];
  deviceId: string;
  /** Whose line a registration came over. */
  network?: string;
  sentAt: string;
  until: string;
  wrongTries: number;
  used: boolean;
}

/** One sign-in on one device, until it is signed out or ends by itself. */
export interface Session {
  id: string;
  /** In the client portal it is the contact's address, since that opens his clients. */
  userId: string;
  /** Null for a platform administrator. */
  firmId: string | null;
  deviceId: string;
  startedAt: string;
  /** Whether it ends 30 days after its last use, or on the same day. */
  trusted: boolean;
  until: string;
  /** Set for the client portal. */
  isPortal?: true;
  /** Until when it may reveal secrets, after a confirmation by code. */
  steppedUpUntil?: string;
}

/** An access or a refresh token. Its id is its hash. */
export interface Token {
  id: string;
  sessionId: string;
  kind: "access" | "refresh";
  until: string;
  /** The refresh token that this one was given for. */
  replaces?: string;
}

/** How far somebody has read the log who follows it. */
export interface LogReader {
  id: "agents";
  number: number;
}

/** What belongs to the whole server. */
export const platformTables = {
  firms: table(own<FirmRecord>(), { noun: "firm", find: ["status"], order: "-registeredAt", resource: null }),
  administrators: table(own<Administrator>(), {
    noun: null,
    find: ["email"],
    order: "email",
    resource: null,
  }),
  signInCodes: table(own<SignInCode>(), {
    noun: null,
    find: ["identifier", "purpose"],
    order: "-sentAt",
    resource: null,
  }),
  sessions: table(own<Session>(), {
    noun: "sign-in",
    find: ["userId", "firmId"],
    order: "startedAt",
    resource: null,
  }),
  logReaders: table(own<LogReader>(), { noun: null, order: "number", resource: null }),
  tokens: table(own<Token>(), { noun: null, find: ["sessionId"], order: "until", resource: null }),
};
