import type { LiveResource } from "@/contract/choices/liveResources";
import type { Right } from "@/contract/choices/permissions";
import type { AccessControlSettings } from "@/contract/choices/settings";
import { fieldsIn, type Shape } from "@/contract/fields";

type Keys<R, V> = { [K in keyof R]-?: NonNullable<R[K]> extends V ? K : never }[keyof R] & string;
/** Fields that no record is without. */
type Filled<R, V> = { [K in keyof R]-?: R[K] extends V ? K : never }[keyof R] & string;
/** Fields that name other records, one or several of them, each with the table where these stand. */
type Links<R> = { readonly [K in Keys<R, string | readonly string[]>]?: string };
type Named<L> = Extract<L[keyof L], string>;

/** Whose a record is, where not everybody may see everybody's. */
export interface SightRule<Field extends string = string> {
  /** Its scope says whose records somebody sees, unless it is everybody's. Without it each sees his own alone. */
  right?: Right;
  /**
   * Whether records of other modules lie under it, such as clients' invoices: who lacks the right sees it, and them, as far
   * as the right reaches that he asks with.
   */
  holdsOthers?: true;
  /** The firm's setting that shows them to all who have the right, unless it reads "assigned". */
  setting?: {
    [K in keyof AccessControlSettings]: AccessControlSettings[K] extends "assigned" | "all" ? K : never;
  }[keyof AccessControlSettings];
  /** Who has it sees everybody's, whatever else holds. */
  overseenWith?: Right;
  /** The fields that name the members of the staff whose record it is. */
  people: readonly Field[];
  /** Tables of records that lie under it, each with the field by which they name more of its people. */
  through?: Readonly<Record<string, string>>;
  /** Whether what is nobody's is everybody's who sees what it lies under. */
  sharesNobodys?: boolean;
}

/** How the records of one kind are kept, found, sorted, seen and spoken of. */
export interface Table<R, Find extends string, Lists extends string, Others extends string> {
  readonly shape: Kept<R>;
  /** The fields that the contract declares for it. */
  readonly fields: Readonly<Record<string, Shape>>;
  /** Whether records hold these alone. What else comes in is dropped: clients would get it. */
  readonly isAsShown: boolean;
  /** What a record lies under: it is seen with that, changed with that, and removed with it. */
  readonly of: Readonly<Record<string, Others>>;
  /** Whether it stays when what it lies under is removed: the firm's books, and time that somebody logged. */
  readonly outlives: boolean;
  /** What else it names. An id that is unknown is refused, unless the record held it before. */
  readonly refers: Readonly<Record<string, Others>>;
  /** Of these, the fields that are emptied when the record they name is removed. The others go on showing its name. */
  readonly unlinks: readonly string[];
  /** Without a rule a record is seen with what it lies under, or by everybody. */
  readonly sight?: SightRule;
  /**
   * The table of records below it that each name one of those it gathers, with the field that does: a group's clients. It
   * is seen with any of them, or while there are none, and changed with all of them.
   */
  readonly gathers?: readonly [table: string, field: string];
  /** Whether its changes are counted in `version`, so that nobody saves over what he hasn't seen. */
  readonly version?: true;
  /** What a client's contact sees of it in the portal: what lies under his clients, or all. Nothing without it. */
  readonly portal?: "own" | "all";
  /** What the log and refusals call it: "client group". Null for what stands in no log. */
  readonly noun: string | null;
  /** The fields that others show in place of the record's id, also once it is deleted. */
  readonly name: readonly string[];
  /** Fields that records are looked up by. Each has an index; the case of letters doesn't matter. */
  readonly find: readonly Find[];
  /** Those that no two records of a firm may share, each with what people call it: "Client ID". */
  readonly unique: Readonly<Record<string, string>>;
  /** Fields that hold a list of texts and are looked up by one of them. */
  readonly lists: readonly Lists[];
  /** Fields in which a typed text is searched for. */
  readonly search: readonly string[];
  /** The field that lists are sorted by: A to Z, old to new. With a minus the other way round. */
  readonly order: string;
  /** What open windows are told has changed. Null for what they aren't told of. */
  readonly resource: LiveResource | null;
  /**
   * Another table whose records speak of these, and of which fields: windows load them anew when one of these changes, and
   * for nothing else. Where thousands are open, a changed note would load them all.
   */
  readonly shownIn?: { readonly table: string; readonly fields: readonly string[] };
}
export type AnyTable = Table<unknown, string, string, string>;

interface Options<R, Of, Refers, Find extends string, Lists extends string> {
  of?: Of;
  outlives?: boolean;
  refers?: Refers;
  unlinks?: readonly NoInfer<keyof Refers & Find>[];
  sight?: SightRule<NoInfer<Find | Lists | (keyof Of & string)> | "id">;
  gathers?: readonly [table: string, field: string];
  version?: "version" extends keyof R ? true : never;
  portal?: "own" | "all";
  noun: string | null;
  name?: Keys<R, string> | readonly Keys<R, string>[];
  find?: readonly Find[];
  unique?: { readonly [K in NoInfer<Find>]?: string };
  lists?: readonly Lists[];
  search?: readonly Keys<R, string>[];
  /** Pages would end at the first record without it. */
  order: Filled<R, string | number> | `-${Filled<R, string | number>}`;
  resource: LiveResource | null;
  shownIn?: { table: string; fields: readonly (keyof R & string)[] };
}

/** A record's type: a shape of the contract, or one of the server's own. */
type Kept<R> = Pick<Shape<R>, "_output">;
/** A record that no client ever sees as it is. */
export const own = <R>() => ({ isOwn: true }) as Kept<R> & { isOwn: true };
/** A record that clients get with more in it, such as names, or with less. */
export const shownAs = <R>(shape: Shape) => ({ shown: shape }) as unknown as Kept<R>;

export const table = <
  R extends { id: string },
  S extends Kept<R>,
  const Of extends Links<R> = Record<never, never>,
  const Refers extends Links<R> = Record<never, never>,
  const Find extends Keys<R, string | number | boolean> = never,
  const Lists extends Keys<R, readonly string[]> = never,
>(
  shape: S & Kept<R>,
  {
    of,
    refers,
    unlinks = [],
    find = [],
    unique = {},
    lists = [],
    search = [],
    name = [],
    outlives = false,
    ...rest
  }: Options<R, Of, Refers, Find, Lists>,
) => {
  const parents = (of ?? {}) as Record<string, string>;
  const { isOwn, shown } = shape as { isOwn?: true; shown?: Shape };
  return {
    shape,
    fields: fieldsIn(shown ?? (shape as unknown as Shape)),
    isAsShown: !isOwn && !shown,
    of: parents,
    refers: refers ?? {},
    unlinks,
    outlives,
    find: [...new Set([...Object.keys(parents), ...find])],
    unique,
    lists,
    search,
    name: typeof name === "string" ? [name] : name,
    ...rest,
  } as unknown as Table<R, Find | (keyof Of & string), Lists, Named<Of> | Named<Refers>> & {
    readonly shape: S;
  };
};
