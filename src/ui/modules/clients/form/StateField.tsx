import { SelectField } from "@/ui/kit/RecordFields";
import { namedOptions } from "@/ui/kit/selectOptions";
import type { RecordFieldProps } from "@/ui/kit/useRecordForm";
import { STATES } from "@/ui/modules/clients/rules/gstin";

/** One of India's states, or whatever else the record holds. */
export const StateField = <Form extends object>(field: RecordFieldProps<Form>) => (
  <SelectField
    {...field}
    placeholder="Select.."
    options={namedOptions(STATES, field.form.select(field.name).value)}
  />
);
