import { namedOptions } from "@/ui/kit/selectOptions";
import { STATES } from "@/ui/modules/clients/rules/gstin";
import { valueAt } from "@/ui/records/fieldNames";
import { type ReadyFieldProps, SelectField, type Text } from "@/ui/records/RecordFields";

/** One of India's states, or whatever else the record holds. */
export const StateField = <Values,>(field: ReadyFieldProps<Values, Text>) => (
  <SelectField
    {...field}
    placeholder="Select.."
    options={namedOptions(STATES, String(valueAt(field.form.values, field.name) ?? ""))}
  />
);
