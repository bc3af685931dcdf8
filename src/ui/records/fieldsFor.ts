import type { OperationId, RendererInput } from "@/contract/registry";
import { isSameValue } from "@/rules/changes/mergeChanges";
import type { EditedValues } from "./mergeStoredChanges";

declare const formValue: unique symbol;
declare const sentValue: unique symbol;

/** A field of a form. At run time, it is only the field's default value. */
interface Field<FormValue = unknown, SentValue = unknown> {
  readonly [formValue]: FormValue;
  readonly [sentValue]: SentValue;
}
export type Fields = Record<string, Field>;

/** The values that a stored record has for these fields. */
export type StoredFields<F extends Fields> = Partial<Record<keyof F, unknown>>;
/** The values of a form with these fields. */
export type ValuesOf<F extends Fields> = { [Name in keyof F]: F[Name][typeof formValue] };
export type ChangesOf<F extends Fields> = { [Name in keyof F]?: F[Name][typeof sentValue] };
/** Required fields may be missing. The server's error then names them. */
export type FilledValues<F extends Fields> = { [Name in keyof F]: NonNullable<F[Name][typeof sentValue]> };

type InputOf<Id extends OperationId, Group> = Group extends keyof RendererInput<Id>
  ? NonNullable<RendererInput<Id>[Group]>
  : RendererInput<Id>;

/**
 * The default value that a field must or may have, depending on what the server accepts. If a text can be cleared with
 * null, its default is null. The default of a number or a choice can be null too, so that the field starts empty.
 */
type DefaultOf<Sent> = number extends Sent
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

type FormValueOf<Sent, Start> = number extends Sent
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
 * Defines the fields of a form by their default values. The names are those of the operation's input. When the
 * user clears a field, null is sent if that is the field's default, otherwise an empty text.
 *
 *     fieldsFor<"clientContacts.create" | "clientContacts.update">()({ firstName: "", email: null, isPrimary: false })
 *
 * If the input has its fields in a group, name the group too: `fieldsFor<"team.update", "profile">()`. The fields
 * of several calls can be combined in one form.
 */
export const fieldsFor =
  <Id extends OperationId, Group = undefined>() =>
  <
    Start extends {
      [Name in keyof Start]: Name extends keyof InputOf<Id, Group>
        ? DefaultOf<InputOf<Id, Group>[Name]>
        : never;
    },
  >(
    defaults: Start,
  ) =>
    defaults as unknown as {
      [Name in keyof Start & keyof InputOf<Id, Group>]: Field<
        FormValueOf<InputOf<Id, Group>[Name], Start[Name]>,
        InputOf<Id, Group>[Name]
      >;
    };

/** Defines the fields of a form that aren't the input of an operation, such as those of a firm's setting. */
export const fieldsFromDefaults = <FormValue extends object>(defaults: FormValue) =>
  defaults as unknown as { [Name in keyof FormValue]: Field<FormValue[Name], FormValue[Name]> };

/** A value that only the form needs. The server ignores it. */
export const localField = <FormValue>(defaultValue: FormValue) => defaultValue as Field<FormValue, never>;

const isEmpty = (value: unknown) => value === undefined || value === null || value === "";

export const initialValues = <F extends Fields>(fields: F, record: Partial<Record<keyof F, unknown>> = {}) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, defaultValue]) => [
      name,
      isEmpty(record[name]) ? defaultValue : record[name],
    ]),
  ) as ValuesOf<F>;

/** Trims text, and removes empty values from lists and nested records. */
function trimValue(name: string, value: unknown): unknown {
  // Spaces may be part of a password.
  if (typeof value === "string") return /password/i.test(name) ? value : value.trim();
  if (Array.isArray(value)) return value.map((item) => trimValue(name, item));
  if (typeof value !== "object" || value === null) return value;
  const parts = Object.entries(value).map(([part, partValue]) => [part, trimValue(part, partValue)]);
  return Object.fromEntries(parts.filter(([, partValue]) => !isEmpty(partValue)));
}

/** Whether two forms have the same values once they are sent. */
export const haveSameContent = (one: unknown, other: unknown) =>
  isSameValue(trimValue("", one), trimValue("", other));

const trimmedEntries = (fields: Fields, values: Record<string, unknown>) =>
  Object.keys(fields).map((name) => [name, trimValue(name, values[name])] as const);

/**
 * Returns only the fields that the user has changed, so that two users who edit the same record don't undo each
 * other's changes. Cleared fields are included.
 */
export function changedFields<F extends Fields>(
  fields: F,
  before: Record<string, unknown>,
  values: Record<string, unknown>,
): ChangesOf<F> {
  const changed = trimmedEntries(fields, values).filter(
    ([name, value]) => !isSameValue(value, trimValue(name, before[name])),
  );
  const emptyValue = (name: string) => ((fields[name] as unknown) === null ? null : "");
  return Object.fromEntries(
    changed.map(([name, value]) => [name, isEmpty(value) ? emptyValue(name) : value]),
  ) as ChangesOf<F>;
}

export type OriginalValues = { madeOf: Record<string, unknown> };

/**
 * Adds the original values as `madeOf`. The server refuses the update if another user has changed them. This
 * includes fields that were sent before without getting an answer, since they may have been stored.
 */
export function changesWithOriginals<F extends Fields>(
  fields: F,
  { before, values, unanswered = [] }: EditedValues<Record<string, unknown>>,
): ChangesOf<F> & OriginalValues {
  const changes = changedFields(fields, before, values);
  const names = Object.keys(Object.assign({}, changes, ...unanswered));
  return { ...changes, madeOf: Object.fromEntries(names.map((name) => [name, before[name] ?? null])) };
}

/** Returns the fields for a new record, without empty ones. */
export const filledValues = <F extends Fields>(fields: F, values: Record<string, unknown>) =>
  Object.fromEntries(
    trimmedEntries(fields, values).filter(([, value]) => !isEmpty(value)),
  ) as FilledValues<F>;
