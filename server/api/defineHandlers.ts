import type { Mailboxes } from "@server/mail/mailboxes";
import type { ServerMail } from "@server/mail/serverMail";
import type { Clock } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { Store } from "@server/store/store";
import type { TableName } from "@server/store/tables";
import type { Administrator, FirmRecord } from "@server/store/tables/platform";
import type { StaffMember } from "@server/store/tables/team";
import type { Vault } from "@server/store/vault";
import type { Right } from "@/contract/constants/permissions";
import type { PortalTabId } from "@/contract/constants/portal";
import type { OutputOf, ParsedInputOf } from "@/contract/operation";
import type { DailyAmounts } from "./dailyLimits";
import type { GstDatabase } from "./gstDatabase";
import type { LiveEvents } from "./liveEvents";
import type { SignedInContact } from "./portal";
import type { Rights } from "./rights";
import type { StartSettings } from "./startSettings";

/** What every handler can use. */
export interface ServerContext {
  store: Store;
  clock: Clock;
  settings: StartSettings;
  vault: Vault;
  live: LiveEvents;
  dailyAmounts: DailyAmounts;
  /** Sends a mail from the server's own address. Without a mail relay, the mail is only saved in the outbox folder. */
  sendServerMail: (message: ServerMail) => Promise<void>;
  externalServices: ExternalServices;
}

/**
 * Data that isn't stored on this server. Replies that depend on it aren't cached, because the server can't notice when
 * it changes.
 */
interface ExternalServices {
  /** Returns undefined if the firm isn't connected to a GST database. */
  getGstDatabase: (firmId: string) => GstDatabase | undefined;
  mailboxes: Mailboxes;
}

/**
 * A staff member's request. The reply may be cached for others, depending on which of these properties the handler
 * reads.
 */
export interface StaffRequest extends ServerContext {
  /** The records of the caller's firm, limited to those that the caller may see. */
  firm: Firm;
  firmRecord: FirmRecord;
  caller: StaffMember;
  rights: Rights;
  sessionId: string;
  /** The staff members whose records are covered by the right that the operation requires. */
  staffInScope: () => "all" | ReadonlySet<string>;
}

/** A request of a platform administrator, who belongs to no firm. */
export interface PlatformRequest extends ServerContext {
  administrator: Administrator;
}

/** A request of a client's contact, in the client portal. */
export interface PortalRequest extends ServerContext {
  /** Limited to the records of the contact's clients, and to tables that the portal shows. */
  firm: Firm;
  contact: SignedInContact;
}

/** A request that needs no sign-in. */
export interface PublicRequest extends ServerContext {
  /** Identifies the caller's network, to limit registrations. Undefined without a reverse proxy. */
  network?: string;
}

/** A request of a staff member, even if their firm isn't active, or of a platform administrator. */
export type SignedInRequest = Omit<StaffRequest, "staffInScope"> | PlatformRequest;

type Operation = { input: unknown; output: unknown };
type Run<Request, O extends Operation> = (
  request: Request,
  input: ParsedInputOf<O>,
) => OutputOf<O> | Promise<OutputOf<O>>;

/** The function that runs an operation, and the right that it requires. */
export type Handler<O extends Operation = Operation> =
  | { right: Right; run: Run<StaffRequest, O> }
  /** For all staff members of an active firm: their own records, and data that every screen needs. */
  | { right: "anyStaff"; run: Run<StaffRequest, O> }
  | { right: "platform"; run: Run<PlatformRequest, O> }
  | { right: "signedIn"; run: Run<SignedInRequest, O> }
  /** For clients' contacts, while at least one of these tabs of the portal is enabled. */
  | { right: "portal"; tabs: readonly PortalTabId[] | "always"; run: Run<PortalRequest, O> }
  | { right: "public"; run: Run<PublicRequest, O> };

/** For records that may be deleted without any check except that of the right. */
export const deleteHandler = (right: Right, table: TableName) => ({
  right,
  run: ({ firm }: StaffRequest, { id }: { id: string }) => {
    firm.remove(table, id);
    return {};
  },
});

/** Defines the handlers for one file of the contract. A missing operation or right doesn't compile. */
export const defineHandlers = <Operations extends Record<string, Operation>>(
  handlers: {
    [Id in keyof Operations]: Handler<Operations[Id]>;
  },
) => handlers;
