import type { PicklistKey } from "@/contract/choices/settings";
import { useMasterDataAdd, usePicklist } from "@/ui/data/settings";
import { valueAt } from "./fieldNames";
import { type ReadyFieldProps, SelectField, type Text } from "./RecordFields";

export interface PicklistFieldProps<Values> extends ReadyFieldProps<Values, Text> {
  list: PicklistKey;
  /** What one adds to the list: "designation". */
  noun: string;
  placeholder?: string;
  disabled?: boolean;
  /** Whether a list that the firm has emptied counts as one that it never changed: somebody has to choose. */
  isNeverEmpty?: boolean;
}

/** One of the firm's own choices. Whoever looks after the settings adds to them here. */
export function PicklistField<Values>({ list, noun, isNeverEmpty, ...field }: PicklistFieldProps<Values>) {
  const value = (valueAt(field.form.values, field.name) as Text) ?? undefined;
  const options = usePicklist(list, value, { isNeverEmpty });
  const addNew = useMasterDataAdd(list, noun);
  return (
    <SelectField
      placeholder="Select.."
      {...field}
      none={field.required ? undefined : "None"}
      options={options}
      addNew={addNew}
    />
  );
}
