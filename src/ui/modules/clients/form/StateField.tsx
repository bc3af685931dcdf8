import { namedOptions } from "@/ui/kit/selectOptions";
import { STATES } from "@/ui/modules/clients/rules/gstin";
import { SelectField } from "@/ui/records/RecordFields";
import type { RecordFieldProps } from "@/ui/records/useRecordForm";

/** One of India's states, or whatever else the record holds. */
export const StateField = <Form extends object>(field: RecordFieldProps<Form>) => (
  <SelectField
    {...field}
    placeholder="Select.."
    options={namedOptions(STATES, field.form.select(field.name).value)}
  />
);
