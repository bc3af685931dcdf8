import { COUNTRIES } from "@/contract/choices/clients";
import { namedOptions } from "@/ui/kit/selectOptions";
import { SelectField, TextField } from "@/ui/records/RecordFields";
import type { FormOf } from "@/ui/records/useRecordForm";
import { StateField } from "./StateField";

type Address = Record<
  "placeOfSupply" | "addressLine1" | "addressLine2" | "city" | "state" | "country" | "pincode",
  string
>;

interface AddressFieldsProps {
  form: FormOf<Address>;
  /** Whether a bill could be written by it: with place of supply and country. */
  required?: boolean;
}

/** Where a business is. */
export const AddressFields = ({ form, required }: AddressFieldsProps) => (
  <>
    <StateField form={form} name="placeOfSupply" label="Place of Supply" required={required} />
    <TextField form={form} name="addressLine1" label="Address Line 1" />
    <TextField form={form} name="addressLine2" label="Address Line 2" />
    <TextField form={form} name="city" label="City" />
    <StateField form={form} name="state" label="State" />
    <SelectField
      form={form}
      name="country"
      label="Country"
      required={required}
      placeholder="Select.."
      options={namedOptions(COUNTRIES, form.values.country)}
    />
    <TextField form={form} name="pincode" label="Pincode" mono />
  </>
);
