import type { ComponentProps } from "react";
import { FormField } from "@/ui/kit/FormField";
import { Input } from "@/ui/kit/Input";
import { Select } from "@/ui/kit/Select";
import type { RecordFieldProps } from "./useRecordForm";

interface InputProps
  extends Omit<ComponentProps<typeof Input>, "form" | "name" | "value" | "onChange" | "required"> {
  hint?: string;
}

/** One text of a record's form. */
export const TextField = <Form extends object>({
  form,
  name,
  label,
  required,
  hint,
  ...input
}: RecordFieldProps<Form> & InputProps) => (
  <FormField label={label} required={required} hint={hint} error={form.refusalOf(name)}>
    <Input {...form.input(name)} {...input} />
  </FormField>
);

type SelectProps = Pick<ComponentProps<typeof Select>, "options" | "placeholder" | "addNew" | "disabled">;

/** One choice of a record's form. */
export const SelectField = <Form extends object>({
  form,
  name,
  label,
  required,
  ...select
}: RecordFieldProps<Form> & SelectProps) => (
  <FormField label={label} required={required} error={form.refusalOf(name)}>
    <Select {...form.select(name)} {...select} />
  </FormField>
);
