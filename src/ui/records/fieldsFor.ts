import type { OperationId, PageInput } from "@/contract/registry";
import type { Edited } from "./takenOver";

declare const held: unique symbol;
declare const sent: unique symbol;

/** A field of a form. At run time it is what the field holds while its record has nothing there. */
interface Field<Held = unknown, Sent = unknown> {
  readonly [held]: Held;
  readonly [sent]: Sent;
}
export type Fields = Record<string, Field>;

/** A record, as far as a form of these fields asks for it. */
export type Stored<F extends Fields> = Partial<Record<keyof F, unknown>>;
/** What a form of these fields holds. */
export type ValuesOf<F extends Fields> = { [Name in keyof F]: F[Name][typeof held] };
export type ChangesOf<F extends Fields> = { [Name in keyof F]?: F[Name][typeof sent] };
/** Required ones may be missing: they are refused by name. */
export type FilledIn<F extends Fields> = { [Name in keyof F]: NonNullable<F[Name][typeof sent]> };

type InputOf<Id extends OperationId, Group> = Group extends keyof PageInput<Id>
  ? NonNullable<PageInput<Id>[Group]>
  : PageInput<Id>;

/** Texts that an update empties with null begin with it. Numbers and choices do where nothing is chosen yet. */
type StartOf<Sent> = number extends Sent
  ? number | null
  : string extends Sent
    ? null extends Sent
      ? null
      : string
    : boolean extends Sent
      ? boolean
      : NonNullable<Sent> extends object
        ? NonNullable<Sent>
        : NonNullable<Sent> | null;

type HeldOf<Sent, Start> = number extends Sent
  ? number | (null & Start)
  : string extends Sent
    ? string | (null & Sent)
    : NonNullable<Sent> extends readonly unknown[]
      ? // A form's lines may know more than what is sent of them.
        Start extends readonly never[]
        ? NonNullable<Sent>
        : Start
      : NonNullable<Sent> | (null & Start);

/**
 * The fields of a form, under the names that its operations give them. Each has what it holds while the record has
 * nothing there, which says how it is emptied too:
 *
 *     fieldsFor<"clientContacts.create" | "clientContacts.update">()({ firstName: "", email: null, isPrimary: false })
 *
 * Fields that an operation takes in a group name it: `fieldsFor<"team.update", "profile">()`. Fields of several calls
 * can be spread into one form.
 */
export const fieldsFor =
  <Id extends OperationId, Group = undefined>() =>
  <
    Start extends {
      [Name in keyof Start]: Name extends keyof InputOf<Id, Group>
        ? StartOf<InputOf<Id, Group>[Name]>
        : never;
    },
  >(
    start: Start,
  ) =>
    start as unknown as {
      [Name in keyof Start & keyof InputOf<Id, Group>]: Field<
        HeldOf<InputOf<Id, Group>[Name], Start[Name]>,
        InputOf<Id, Group>[Name]
      >;
    };

/** The fields of a form over what no operation takes field by field, such as one of the firm's settings. */
export const fieldsOf = <Held extends object>(start: Held) =>
  start as unknown as { [Name in keyof Held]: Field<Held[Name], Held[Name]> };

/** What a form remembers beside the fields of its operation, which drops it. */
export const notSent = <Held>(start: Held) => start as Field<Held, never>;

const isEmpty = (value: unknown) => value === undefined || value === null || value === "";

export const valuesOf = <F extends Fields>(fields: F, record: Partial<Record<keyof F, unknown>> = {}) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, start]) => [name, isEmpty(record[name]) ? start : record[name]]),
  ) as ValuesOf<F>;

/** Lists and records within the record travel whole: what is empty in them is left out. */
function tidied(name: string, value: unknown): unknown {
  // A blank at its end may belong to a password.
  if (typeof value === "string") return /password/i.test(name) ? value : value.trim();
  if (Array.isArray(value)) return value.map((item) => tidied(name, item));
  if (typeof value !== "object" || value === null) return value;
  const parts = Object.entries(value).map(([part, held]) => [part, tidied(part, held)]);
  return Object.fromEntries(parts.filter(([, held]) => !isEmpty(held)));
}

const toSend = (fields: Fields, values: Record<string, unknown>) =>
  Object.keys(fields).map((name) => [name, tidied(name, values[name])] as const);

/**
 * What an update sends: the fields that differ from those that filled the form, so that two people who edit one
 * record don't undo each other. Emptied ones are among them.
 */
export function changesIn<F extends Fields>(
  fields: F,
  before: Record<string, unknown>,
  values: Record<string, unknown>,
): ChangesOf<F> {
  const old = Object.fromEntries(toSend(fields, before));
  const changed = toSend(fields, values).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(old[name]),
  );
  const emptied = (name: string) => ((fields[name] as unknown) === null ? null : "");
  return Object.fromEntries(
    changed.map(([name, value]) => [name, isEmpty(value) ? emptied(name) : value]),
  ) as ChangesOf<F>;
}

export type MadeOf = { madeOf: Record<string, unknown> };

/**
 * The same, with what it was made of: the server refuses it when that is something else by now. What was sent without an
 * answer may be stored, so it is asked about that as well.
 */
export function changesMadeOf<F extends Fields>(
  fields: F,
  { before, values, unanswered = [] }: Edited<Record<string, unknown>>,
): ChangesOf<F> & MadeOf {
  const changes = changesIn(fields, before, values);
  const names = Object.keys(Object.assign({}, changes, ...unanswered));
  return { ...changes, madeOf: Object.fromEntries(names.map((name) => [name, before[name] ?? null])) };
}

/** What makes a new record: all that was filled in. */
export const filledIn = <F extends Fields>(fields: F, values: Record<string, unknown>) =>
  Object.fromEntries(toSend(fields, values).filter(([, value]) => !isEmpty(value))) as FilledIn<F>;
