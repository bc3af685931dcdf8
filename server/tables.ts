import type { LiveResource } from "@/contract/choices/liveResources";
import { clientContactSchema } from "@/contract/clientContacts";
import { clientSchema } from "@/contract/clients";
import type { Shape } from "@/contract/fields";
import type {
  Administrator,
  ClientAssignment,
  ConversationRecord,
  FirmRecord,
  MessageRecord,
  NoticeRecord,
  PermissionOverrideRecord,
  RoleRecord,
  SecretRecord,
  Session,
  SettingRecord,
  SignInCode,
  Staff,
  SyncChange,
  SyncFeed,
  Token,
} from "./records";

type Keys<R, V> = { [K in keyof R]-?: NonNullable<R[K]> extends V ? K : never }[keyof R] & string;

/** How the records of one kind are kept, found and sorted. */
export interface Table<R, Find extends string, Lists extends string> {
  readonly shape: Kept<R>;
  /** Fields that records are looked up by. Each has an index; the case of letters doesn't matter. */
  readonly find: readonly Find[];
  /** Fields that hold a list of texts and are looked up by one of them. */
  readonly lists: readonly Lists[];
  /** Fields in which a typed text is searched for. */
  readonly search: readonly string[];
  /** The field that lists are sorted by: A to Z, old to new. With a minus the other way round. */
  readonly order: string;
  /** The field that others show in place of the record's id, also once the record is deleted. */
  readonly name?: string;
  /** What open windows are told has changed. Nothing without it. */
  readonly resource?: LiveResource;
}

interface Options<R, Find extends string, Lists extends string> {
  find?: readonly Find[];
  lists?: readonly Lists[];
  search?: readonly Keys<R, string>[];
  order: Keys<R, string | number> | `-${Keys<R, string | number>}`;
  name?: Keys<R, string>;
  resource?: LiveResource;
}

/** A record's type: a shape of the contract, or one of the server's own. */
type Kept<R> = Pick<Shape<R>, "_output">;
const own = <R>() => ({}) as Kept<R>;

const table = <
  R extends { id: string },
  const Find extends Keys<R, string | number | boolean> = never,
  const Lists extends Keys<R, readonly string[]> = never,
>(
  shape: Kept<R>,
  { find = [], lists = [], search = [], ...rest }: Options<R, Find, Lists>,
): Table<R, Find, Lists> => ({ shape, find, lists, search, ...rest });

export const tables = {
  // Of the whole server
  firms: table(own<FirmRecord>(), { find: ["status"], order: "-registeredAt" }),
  administrators: table(own<Administrator>(), { find: ["email"], order: "email" }),
  signInCodes: table(own<SignInCode>(), { find: ["identifier"], order: "-sentAt" }),
  sessions: table(own<Session>(), { find: ["userId"], order: "startedAt" }),
  tokens: table(own<Token>(), { find: ["sessionId"], order: "until" }),

  // Of one firm
  staff: table(own<Staff>(), {
    find: ["email", "mobile", "roleId"],
    search: ["displayName", "email", "mobile"],
    order: "displayName",
    name: "displayName",
    resource: "team",
  }),
  roles: table(own<RoleRecord>(), { find: ["name"], order: "name", name: "name", resource: "roles" }),
  permissionOverrides: table(own<PermissionOverrideRecord>(), {
    find: ["userId"],
    order: "module",
    resource: "team",
  }),
  secrets: table(own<SecretRecord>(), { order: "label" }),
  settings: table(own<SettingRecord>(), { find: ["key"], order: "key", resource: "settings" }),

  clients: table(clientSchema, {
    find: ["clientCode", "assignedTo"],
    search: ["businessName", "legalName", "contactName", "clientCode", "gstin", "pan", "email", "mobile"],
    order: "businessName",
    name: "businessName",
    resource: "clients",
  }),
  clientContacts: table(clientContactSchema, {
    find: ["clientId"],
    search: ["firstName", "middleName", "lastName", "email", "mobile", "din", "pan"],
    order: "firstName",
    resource: "client-contacts",
  }),
  clientAssignees: table(own<ClientAssignment>(), {
    find: ["clientId", "userId"],
    order: "role",
    resource: "client-assignees",
  }),
  notices: table(own<NoticeRecord>(), { order: "-postedAt", resource: "notices" }),
  // Chat has live events of its own.
  conversations: table(own<ConversationRecord>(), { lists: ["memberIds"], order: "-activeAt" }),
  messages: table(own<MessageRecord>(), { find: ["conversationId", "attachmentId"], order: "-number" }),
  // Each is one member's alone, and his devices ask for them by themselves.
  syncFeeds: table(own<SyncFeed>(), { order: "lastNumber" }),
  syncChanges: table(own<SyncChange>(), {
    find: ["userId", "changeId", "entityType", "entityId"],
    order: "number",
  }),
};

type Tables = typeof tables;
export type TableName = keyof Tables;
export type RecordOf<N extends TableName> = Tables[N]["shape"]["_output"];
/** One value, or any of a set. */
type Sought<V> = V | ReadonlySet<V>;
/** The fields that records may be looked up by. A search without an index doesn't compile. */
export type Where<N extends TableName> =
  Tables[N] extends Table<infer R, infer Find, infer Lists>
    ? { id?: ReadonlySet<string> } & { [K in Find]?: Sought<R[K & keyof R]> } & {
        [K in Lists]?: Sought<string>;
      }
    : never;
