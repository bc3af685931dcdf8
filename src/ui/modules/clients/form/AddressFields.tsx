import { TextField } from "@/ui/records/RecordFields";
import type { FormOf } from "@/ui/records/useRecordForm";
import { CountryField, StateField } from "./businessFields";

type Address = Record<
  "placeOfSupply" | "addressLine1" | "addressLine2" | "city" | "state" | "country" | "pincode",
  string
>;

interface AddressFieldsProps {
  form: FormOf<Address>;
  /** Whether the place of supply and the country are required. */
  required?: boolean;
}

export const AddressFields = ({ form, required }: AddressFieldsProps) => (
  <>
    <StateField form={form} name="placeOfSupply" label="Place of Supply" required={required} />
    <TextField form={form} name="addressLine1" label="Address Line 1" />
    <TextField form={form} name="addressLine2" label="Address Line 2" />
    <TextField form={form} name="city" label="City" />
    <StateField form={form} name="state" label="State" />
    <CountryField form={form} name="country" label="Country" required={required} />
    <TextField form={form} name="pincode" label="Pincode" mono />
  </>
);
