import { type ChangeEvent, useState } from "react";
import { ApiError } from "@/ui/data/ApiError";

/** The names of the fields that hold a text. */
type TextNames<Form> = { [Name in keyof Form]: Form[Name] extends string ? Name : never }[keyof Form] &
  string;

/**
 * What an update sends: the fields that differ from those that filled the form, so that two people who edit one
 * record don't undo each other. Both sides are given as they would be sent.
 */
export const differences = <Fields extends object>(before: Fields, after: Fields): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(after).filter(([name, value]) => value !== before[name as keyof Fields]),
  ) as Partial<Fields>;

/** The fields of a form over a record. They follow the record until the user changes the first of them. */
export function useRecordForm<Form extends object>(record: Form) {
  const untouched = { before: record, values: record };
  const [edited, setEdited] = useState<typeof untouched>();
  const [refused, setRefused] = useState<Record<string, string[]>>({});
  const { before, values } = edited ?? untouched;

  const set = (fields: Partial<Form>) =>
    setEdited((current = untouched) => ({ ...current, values: { ...current.values, ...fields } }));

  return {
    /** The record as it filled the form. */
    before,
    values,
    set,
    /** Shows what a failed save says about single fields beside them. Without an error they are fine again. */
    showRefusal: (error?: unknown) => setRefused((error instanceof ApiError && error.fieldErrors) || {}),
    refusalOf: (name: keyof Form & string): string | undefined => refused[name]?.[0],
    /** Ties a text field to its input. */
    input: (name: TextNames<Form>) => ({
      value: values[name] as string,
      onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
        set({ [name]: event.target.value } as Partial<Form>),
    }),
    /** Ties a text field to its select. */
    select: (name: TextNames<Form>) => ({
      value: values[name] as string,
      onValueChange: (value: string) => set({ [name]: value } as Partial<Form>),
    }),
  };
}

export interface RecordFieldProps<Form extends object> {
  form: ReturnType<typeof useRecordForm<Form>>;
  name: TextNames<Form>;
  label: string;
  /** Shows the mark. */
  required?: boolean;
}
