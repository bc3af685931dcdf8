import type { Mailboxes } from "@server/mail/mailboxes";
import type { Message } from "@server/mail/message";
import type { Clock } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { Store } from "@server/store/store";
import type { TableName } from "@server/store/tables";
import type { Administrator, FirmRecord } from "@server/store/tables/platform";
import type { Staff } from "@server/store/tables/team";
import type { Vault } from "@server/store/vault";
import type { Right } from "@/contract/choices/permissions";
import type { PortalTabId } from "@/contract/choices/portal";
import type { OutputOf, ParsedInputOf } from "@/contract/operation";
import type { DailyAmounts } from "./dailyLimits";
import type { GstDatabase } from "./gstDatabase";
import type { Live } from "./live";
import type { Contact } from "./portal";
import type { Rights } from "./rights";
import type { StartSettings } from "./startSettings";

/** What every answer has at hand. */
export interface Desk {
  store: Store;
  clock: Clock;
  settings: StartSettings;
  vault: Vault;
  live: Live;
  dailyAmounts: DailyAmounts;
  /** Sends a message of the server's own: over its relay or, without one, no further than its outbox. */
  send: (message: Message) => Promise<void>;
  outside: Outside;
}

/** What isn't kept on this server. It changes without a word, so whatever is answered from it is never kept either. */
interface Outside {
  /** The GST database that a firm may ask, while it is connected to one. */
  gstDatabaseOf: (firmId: string) => GstDatabase | undefined;
  mailboxes: Mailboxes;
}

/** A member of a firm asks. What is read of this decides for whom else the answer holds. */
export interface MemberRequest extends Desk {
  /** The records of the caller's firm, and of no other. */
  firm: Firm;
  firmRecord: FirmRecord;
  caller: Staff;
  rights: Rights;
  sessionId: string;
  /** Whose records the asked right covers. */
  within: () => "all" | ReadonlySet<string>;
}

/** A platform administrator asks, who belongs to no firm. */
export interface PlatformRequest extends Desk {
  administrator: Administrator;
}

/** A client's contact asks, in the portal. */
export interface PortalRequest extends Desk {
  /** What lies under his clients, of the tables that are shown there. */
  firm: Firm;
  contact: Contact;
}

/** Anybody asks. */
export interface StrangerRequest extends Desk {
  /** Whose line it came over, as far as that is known. */
  network?: string;
}

/** Somebody asks who is signed in, whatever the state of the firm. */
export type SignedInRequest = Omit<MemberRequest, "within"> | PlatformRequest;

type Operation = { input: unknown; output: unknown };
type Run<Request, O extends Operation> = (
  request: Request,
  input: ParsedInputOf<O>,
) => OutputOf<O> | Promise<OutputOf<O>>;

/** One operation's answer, with who may ask. */
export type Answer<O extends Operation = Operation> =
  | { right: Right; run: Run<MemberRequest, O> }
  /** Every member of an active firm: what is one's own, and what every screen reads. */
  | { right: "member"; run: Run<MemberRequest, O> }
  | { right: "platform"; run: Run<PlatformRequest, O> }
  | { right: "signedIn"; run: Run<SignedInRequest, O> }
  /** A client's contact, while one of these tabs of the portal is switched on. */
  | { right: "portal"; tabs: readonly PortalTabId[] | "always"; run: Run<PortalRequest, O> }
  | { right: "nobody"; run: Run<StrangerRequest, O> };

/** Deletes one record, where that takes nothing but the right. */
export const deletes = (right: Right, table: TableName) => ({
  right,
  run: ({ firm }: MemberRequest, { id }: { id: string }) => {
    firm.remove(table, id);
    return {};
  },
});

/** The answers to one file of the contract. None of its operations can be forgotten, nor who may ask for it. */
export const answers = <Operations extends Record<string, Operation>>(
  area: {
    [Id in keyof Operations]: Answer<Operations[Id]>;
  },
) => area;
