import type { LiveResource } from "@/contract/constants/liveResources";
import type { Right } from "@/contract/constants/permissions";
import type { AccessControlSettings } from "@/contract/constants/settings";
import { objectFields, type Schema } from "@/contract/fields";

type KeysWithValue<R, V> = { [K in keyof R]-?: NonNullable<R[K]> extends V ? K : never }[keyof R] & string;
/** Only fields that every record has. */
type RequiredKeysWithValue<R, V> = { [K in keyof R]-?: R[K] extends V ? K : never }[keyof R] & string;
/** Fields that contain the id of another record, or a list of ids, each with the other record's table. */
type Links<R> = { readonly [K in KeysWithValue<R, string | readonly string[]>]?: string };
type LinkedTables<L> = Extract<L[keyof L], string>;

/** Decides whose records a user may see, if not everyone may see all records of a table. */
export interface VisibilityRule<Field extends string = string> {
  /** The right whose scope decides whose records a user sees. Without it, users see only their own records. */
  right?: Right;
  /**
   * Set if records of other modules belong to these, such as a client's invoices. A user without `right` then sees
   * these records as far as the user's right for the other module allows.
   */
  hasRecordsOfOtherModules?: true;
  /** The firm's setting that shows all records to every user with `right`, unless its value is "assigned". */
  setting?: {
    [K in keyof AccessControlSettings]: AccessControlSettings[K] extends "assigned" | "all" ? K : never;
  }[keyof AccessControlSettings];
  /** Users with this right see all records, whatever the other rules are. */
  seeAllRight?: Right;
  /** The fields with the ids of the staff members to whom a record belongs. */
  staffFields: readonly Field[];
  /** Child tables that assign further staff members to a record, each with the field for the member's id. */
  staffLinks?: Readonly<Record<string, string>>;
  /** Whether a record without staff is visible to everyone who sees its parent. */
  isSharedIfUnassigned?: boolean;
}

/** Defines how the records of one type are stored, found, sorted, shown and logged. */
export interface Table<
  R,
  IndexedFields extends string,
  ListFields extends string,
  LinkedTable extends string,
> {
  readonly schema: RecordSchema<R>;
  /** The record's fields in the API contract. Empty for records that only the server uses. */
  readonly fields: Readonly<Record<string, Schema>>;
  /**
   * Whether records may contain only `fields`. Others are removed before a record is stored, because they would be sent
   * to the app.
   */
  readonly hasOnlyContractFields: boolean;
  /**
   * Fields with the id of a parent record, each with the parent's table. A record can be seen and edited by those who
   * can see and edit its parent, and it is deleted with the parent.
   */
  readonly parents: Readonly<Record<string, LinkedTable>>;
  /** Whether records remain when their parent is deleted, such as a deleted client's invoices. */
  readonly survivesParents: boolean;
  /**
   * Fields with ids of other records, each with their table. An unknown id is refused, unless the field contained it
   * before.
   */
  readonly references: Readonly<Record<string, LinkedTable>>;
  /** The references that are cleared when the other record is deleted. The rest continue to show its name. */
  readonly clearedReferences: readonly string[];
  /**
   * Without a rule, a record is visible to everyone who sees its parent. If it has no parent, it is visible to all
   * users.
   */
  readonly visibility?: VisibilityRule;
  /**
   * Only for client groups: the child table with the group's clients, and its field for the client's id. A user sees a
   * group without clients, or with any client that they may see. To edit the group, they must be allowed to edit all of
   * its clients.
   */
  readonly groupLinks?: readonly [table: string, field: string];
  /** Set if each change raises a record's `version`, so that no user overwrites changes that they haven't seen. */
  readonly version?: true;
  /** What a client's contact sees in the portal: the records of their own clients, or all. By default, none. */
  readonly portal?: "own" | "all";
  /** The word for a record in the audit log and in messages, such as "client group". Null if the table isn't logged. */
  readonly noun: string | null;
  /** The fields that make up a record's name. Other records show it even after the record is deleted. */
  readonly name: readonly string[];
  /** Fields with an index, by which records can be selected. Upper and lower case are treated as equal. */
  readonly indexes: readonly IndexedFields[];
  /** Indexed fields whose values must be unique within a firm, each with its label in messages, such as "Client ID". */
  readonly unique: Readonly<Record<string, string>>;
  /** Fields with a list of texts. Records can be selected by a single entry of the list. */
  readonly lists: readonly ListFields[];
  /** Fields that are searched for the text that a user types. */
  readonly search: readonly string[];
  /** The field that lists are sorted by, in ascending order. With a minus sign ("-createdAt"), it is descending. */
  readonly order: string;
  /** The name that events use when records change, so that open windows load them again. Null if no event is sent. */
  readonly resource: LiveResource | null;
  /**
   * Another table whose records are sent to the app with some fields of this one, such as a service's name. When one of
   * these fields changes, open windows also load the records of that other table again.
   */
  readonly shownIn?: { readonly table: string; readonly fields: readonly string[] };
}
export type AnyTable = Table<unknown, string, string, string>;

interface TableOptions<R, Parents, References, IndexedFields extends string, ListFields extends string> {
  parents?: Parents;
  survivesParents?: boolean;
  references?: References;
  clearedReferences?: readonly NoInfer<keyof References & IndexedFields>[];
  visibility?: VisibilityRule<NoInfer<IndexedFields | ListFields | (keyof Parents & string)> | "id">;
  groupLinks?: readonly [table: string, field: string];
  version?: "version" extends keyof R ? true : never;
  portal?: "own" | "all";
  noun: string | null;
  name?: KeysWithValue<R, string> | readonly KeysWithValue<R, string>[];
  indexes?: readonly IndexedFields[];
  unique?: { readonly [K in NoInfer<IndexedFields>]?: string };
  lists?: readonly ListFields[];
  search?: readonly KeysWithValue<R, string>[];
  /** Every record must have this field, because a page would end at the first record without it. */
  order: RequiredKeysWithValue<R, string | number> | `-${RequiredKeysWithValue<R, string | number>}`;
  resource: LiveResource | null;
  shownIn?: { table: string; fields: readonly (keyof R & string)[] };
}

/**
 * Determines the type of a table's records: a schema of the contract, or the result of `serverOnly()` or
 * `storedAs()`.
 */
type RecordSchema<R> = Pick<Schema<R>, "_output">;
/** For records that the app never gets as they are stored. */
export const serverOnly = <R>() => ({ isServerOnly: true }) as RecordSchema<R> & { isServerOnly: true };
/**
 * Sets the type `R` of the stored records. `schema` describes them as the app gets them: with additional fields, such
 * as names, or without some stored fields.
 */
export const storedAs = <R>(schema: Schema) => ({ contractSchema: schema }) as unknown as RecordSchema<R>;

export const table = <
  R extends { id: string },
  S extends RecordSchema<R>,
  const Parents extends Links<R> = Record<never, never>,
  const References extends Links<R> = Record<never, never>,
  const IndexedFields extends KeysWithValue<R, string | number | boolean> = never,
  const ListFields extends KeysWithValue<R, readonly string[]> = never,
>(
  schema: S & RecordSchema<R>,
  {
    parents,
    references,
    clearedReferences = [],
    indexes = [],
    unique = {},
    lists = [],
    search = [],
    name = [],
    survivesParents = false,
    ...rest
  }: TableOptions<R, Parents, References, IndexedFields, ListFields>,
) => {
  const parentTables = (parents ?? {}) as Record<string, string>;
  const { isServerOnly, contractSchema } = schema as { isServerOnly?: true; contractSchema?: Schema };
  return {
    schema,
    fields: objectFields(contractSchema ?? (schema as unknown as Schema)),
    hasOnlyContractFields: !isServerOnly && !contractSchema,
    parents: parentTables,
    references: references ?? {},
    clearedReferences,
    survivesParents,
    indexes: [...new Set([...Object.keys(parentTables), ...indexes])],
    unique,
    lists,
    search,
    name: typeof name === "string" ? [name] : name,
    ...rest,
  } as unknown as Table<
    R,
    IndexedFields | (keyof Parents & string),
    ListFields,
    LinkedTables<Parents> | LinkedTables<References>
  > & {
    readonly schema: S;
  };
};
