import type { PicklistKey } from "@/contract/constants/settings";
import { useMasterDataAdd, usePicklist } from "@/ui/data/settings";
import { valueAt } from "./fieldPaths";
import { SelectField, type Text, type TypedFieldProps } from "./RecordFields";

export interface PicklistFieldProps<Values> extends TypedFieldProps<Values, Text> {
  list: PicklistKey;
  /** What can be added to the list, such as "designation". */
  noun: string;
  placeholder?: string;
  disabled?: boolean;
  /** Whether to offer the default options if the firm has deleted all of its own, because a choice is required. */
  usesDefaultsIfEmpty?: boolean;
}

/** A select with one of the firm's own lists. Users who may manage settings can add options to it. */
export function PicklistField<Values>({
  list,
  noun,
  usesDefaultsIfEmpty,
  ...field
}: PicklistFieldProps<Values>) {
  const value = (valueAt(field.form.values, field.name) as Text) ?? undefined;
  const options = usePicklist(list, value, { usesDefaultsIfEmpty });
  const addNew = useMasterDataAdd(list, noun);
  return (
    <SelectField
      placeholder="Select.."
      {...field}
      emptyOptionLabel={field.required ? undefined : "None"}
      options={options}
      addNew={addNew}
    />
  );
}
