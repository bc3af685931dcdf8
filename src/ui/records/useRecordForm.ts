import { type ChangeEvent, useEffect, useState } from "react";
import { ApiError } from "@/ui/data/ApiError";

/** The names of the fields that hold a text. */
type TextNames<Form> = { [Name in keyof Form]: Form[Name] extends string ? Name : never }[keyof Form] &
  string;

/**
 * What an update sends: the fields that differ from those that filled the form, so that two people who edit one
 * record don't undo each other. Both sides are given as they would be sent.
 */
export const differences = <Fields extends object>(
  before: { [Name in keyof Fields]?: unknown },
  after: Fields,
): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(after).filter(([name, value]) => value !== before[name as keyof Fields]),
  ) as Partial<Fields>;

/**
 * The fields of a form over a record. They follow the record until the user changes the first of them. The error of
 * the last save tells which of them the server refuses.
 */
export function useRecordForm<Form extends object>(record: Form, saveError?: Error | null) {
  const untouched = { before: record, values: record };
  const [edited, setEdited] = useState<typeof untouched>();
  const { before, values } = edited ?? untouched;

  /** Takes a function where the new fields depend on what the form holds by then. */
  const set = (fields: Partial<Form> | ((values: Form) => Partial<Form>)) =>
    setEdited((current = untouched) => {
      const changed = typeof fields === "function" ? fields(current.values) : fields;
      return { ...current, values: { ...current.values, ...changed } };
    });

  const [lastSave, setLastSave] = useState({ error: saveError, values });
  if (lastSave.error !== saveError) setLastSave({ error: saveError, values });

  // The refused field may lie out of sight.
  useEffect(() => {
    if (saveError) document.querySelector<HTMLElement>("[aria-invalid=true]")?.focus();
  }, [saveError]);

  return {
    /** The record as it filled the form. */
    before,
    values,
    set,
    /** Why the field can't be saved as it is. It holds until the user changes it. */
    refusalOf: (name: keyof Form & string): string | undefined =>
      lastSave.error instanceof ApiError && lastSave.values[name] === values[name]
        ? lastSave.error.fieldErrors?.[name]?.[0]
        : undefined,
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
