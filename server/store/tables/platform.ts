import type { TenantApprovalStatus } from "@/contract/constants/auth";
import { serverOnly, table } from "./table";

/** A firm that has registered with Kavlo. */
export interface FirmRecord {
  id: string;
  name: string;
  /** The id of the staff member who registered the firm. */
  ownerId: string;
  registeredAt: string;
  status: TenantApprovalStatus;
  rejectionReason: string | null;
  /**
   * The modules that its roles have rights for, or had until the firm removed them. Other modules are new to the firm.
   */
  modules: readonly string[];
  /**
   * The last days on which each once-a-day job ran, in the order of the runs. The dates may be out of order if the
   * server's clock was wrong for a while.
   */
  doneOn?: Record<string, readonly string[]>;
}

/** A platform administrator, who approves new firms and belongs to none. */
export interface Administrator {
  id: string;
  email: string;
}

/** A recipient of a one-time code, with the ids for the session that the code opens. */
export interface CodeRecipient extends Pick<Session, "userId" | "firmId"> {
  /** The e-mail address or mobile number that the code is sent to. */
  to: string;
}

/**
 * A request for a one-time code. If several people may own the e-mail address or mobile number, each of them gets a
 * different code.
 */
export interface SignInCode {
  id: string;
  purpose: "signIn" | "register" | "stepUp" | "portal";
  /** The e-mail address or mobile number that the user entered. */
  identifier: string;
  /**
   * Each recipient has their own code, and in the portal also a link that does the same. Once somebody has used a code,
   * the other recipients are removed.
   */
  recipients: (CodeRecipient & { codeHash: string; linkHash?: string })[];
  deviceId: string;
  /** The network that a registration came from. */
  network?: string;
  sentAt: string;
  until: string;
  wrongTries: number;
  used: boolean;
}

/** A user's session on one device. It ends when the user signs out or when it expires. */
export interface Session {
  id: string;
  /** In the client portal, this is the contact's e-mail address, which gives access to the contact's clients. */
  userId: string;
  /** Null for a platform administrator. */
  firmId: string | null;
  deviceId: string;
  startedAt: string;
  /** Whether the session ends 30 days after its last use, instead of on the same day. */
  trusted: boolean;
  until: string;
  /** Set for sessions in the client portal. */
  isPortal?: true;
  /** After the user has confirmed a one-time code, passwords may be revealed until this time. */
  steppedUpUntil?: string;
}

/** An access token or a refresh token. Its id is the token's hash. */
export interface Token {
  id: string;
  sessionId: string;
  kind: "access" | "refresh";
  until: string;
  /** The id of the refresh token that was exchanged for this one. */
  replaces?: string;
}

/** The number of the last audit entry that the agents have processed. */
export interface LogReader {
  id: "agents";
  number: number;
}

/** Tables for the whole server, not for a single firm. */
export const platformTables = {
  firms: table(serverOnly<FirmRecord>(), {
    noun: "firm",
    indexes: ["status"],
    order: "-registeredAt",
    resource: null,
  }),
  administrators: table(serverOnly<Administrator>(), {
    noun: null,
    indexes: ["email"],
    order: "email",
    resource: null,
  }),
  signInCodes: table(serverOnly<SignInCode>(), {
    noun: null,
    indexes: ["identifier", "purpose"],
    order: "-sentAt",
    resource: null,
  }),
  sessions: table(serverOnly<Session>(), {
    noun: "sign-in",
    indexes: ["userId", "firmId"],
    order: "startedAt",
    resource: null,
  }),
  logReaders: table(serverOnly<LogReader>(), { noun: null, order: "number", resource: null }),
  tokens: table(serverOnly<Token>(), { noun: null, indexes: ["sessionId"], order: "until", resource: null }),
};
