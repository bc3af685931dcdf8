import type { ComponentProps, ReactNode } from "react";
import { AmountInput } from "@/ui/kit/fields/AmountInput";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { Select } from "@/ui/kit/fields/Select";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { type FieldPath, type FieldPathOfType, type ValueAt, valueAt } from "./fieldPaths";
import type { FormOf } from "./useRecordForm";

type Caption = Pick<ComponentProps<typeof FormField>, "label" | "required" | "hint" | "className">;

interface RecordFieldProps<Values, Name> extends Caption {
  form: FormOf<Values>;
  /** The path of the value, such as "city" or "lineItems.3.price". */
  name: Name;
  children: (control: {
    value: ValueAt<Values, Name>;
    onChange: (value: ValueAt<Values, Name>) => void;
  }) => ReactNode;
}

/** A form field with any control, its label and its error message. */
export const RecordField = <Values, const Name extends FieldPath<Values>>({
  form,
  name,
  children,
  ...caption
}: RecordFieldProps<Values, Name>) => (
  <FormField {...caption} error={form.fieldError(name, caption.label)}>
    {children({
      value: valueAt(form.values, name) as ValueAt<Values, Name>,
      onChange: (value) => form.setAt(name, value),
    })}
  </FormField>
);

export interface TypedFieldProps<Values, Kind> extends Caption {
  form: FormOf<Values>;
  name: FieldPathOfType<Values, Kind>;
}
interface FieldState<Kind> {
  value: Kind;
  onChange: (value: Kind) => void;
  /** The field's value if the record has none. */
  defaultValue: unknown;
}

/**
 * Creates a field component from a control. Its props are the form, the value's path, the label, and those of the
 * control.
 */
const createField =
  <Kind, Control>(
    renderControl: (control: Omit<Control, keyof Caption>, state: FieldState<Kind>) => ReactNode,
    layout?: { isLabelAfter: true },
  ) =>
  <Values,>(props: TypedFieldProps<Values, Kind> & Omit<Control, keyof Caption | "form" | "name">) => {
    const { form, name, label, required, hint, className, ...control } = props;
    return (
      <FormField {...{ label, required, hint, className }} {...layout} error={form.fieldError(name, label)}>
        {renderControl(control as unknown as Control, {
          value: valueAt(form.values, name) as Kind,
          onChange: (value) => form.setAt(name, value),
          defaultValue: valueAt(form.fields, name),
        })}
      </FormField>
    );
  };

export type Text = string | null | undefined;
type Flag = boolean | undefined;
type Amount = number | null | undefined;
/** The props of a control, without those that the form sets. */
type ControlProps<Control> = Omit<
  Control,
  "value" | "defaultValue" | "onChange" | "onValueChange" | "checked" | "onCheckedChange" | "emptyValue"
>;

export const TextField = createField<Text, ControlProps<ComponentProps<typeof Input>>>(
  (input, { value, onChange }) => (
    <Input {...input} value={value ?? ""} onChange={(event) => onChange(event.target.value)} />
  ),
);

export const DateField = createField<Text, ControlProps<ComponentProps<typeof Input>>>(
  (input, { value, onChange }) => (
    <Input {...input} type="date" value={value ?? ""} onChange={(event) => onChange(event.target.value)} />
  ),
);

export const TextareaField = createField<Text, ControlProps<ComponentProps<typeof Textarea>>>(
  (input, { value, onChange }) => (
    <Textarea {...input} value={value ?? ""} onChange={(event) => onChange(event.target.value)} />
  ),
);

interface SelectFieldControl extends ControlProps<ComponentProps<typeof Select>> {
  /** The label of the option that removes the current choice. */
  emptyOptionLabel?: string;
}

/** If there are more than a few options, they can be searched. */
export const SelectField = createField<Text, SelectFieldControl>(
  ({ emptyOptionLabel, options, ...select }, { value, onChange }) => (
    <Select
      {...select}
      options={emptyOptionLabel && value ? [{ value: "", label: emptyOptionLabel }, ...options] : options}
      value={value}
      onValueChange={onChange}
    />
  ),
);

/** An empty number field has the value null if that is its default, and 0 otherwise. */
const valueOfEmptyNumberField = (defaultValue: unknown) => (defaultValue === null ? null : 0);

export const NumberField = createField<Amount, ControlProps<ComponentProps<typeof NumberInput>>>(
  (input, { value, onChange, defaultValue }) => (
    <NumberInput
      {...input}
      emptyValue={valueOfEmptyNumberField(defaultValue)}
      value={value}
      onValueChange={onChange}
    />
  ),
);

/** An amount in rupees. */
export const AmountField = createField<Amount, ControlProps<ComponentProps<typeof AmountInput>>>(
  (input, { value, onChange, defaultValue }) => (
    <AmountInput
      {...input}
      emptyValue={valueOfEmptyNumberField(defaultValue)}
      value={value}
      onValueChange={onChange}
    />
  ),
);

export const CheckboxField = createField<Flag, ControlProps<ComponentProps<typeof Checkbox>>>(
  (box, { value = false, onChange }) => <Checkbox {...box} checked={value} onCheckedChange={onChange} />,
  { isLabelAfter: true },
);

export const SwitchField = createField<Flag, ControlProps<ComponentProps<typeof ToggleSwitch>>>(
  (toggle, { value, onChange }) => <ToggleSwitch {...toggle} checked={value} onCheckedChange={onChange} />,
  { isLabelAfter: true },
);
