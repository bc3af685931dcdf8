import type { ComponentProps, ReactNode } from "react";
import { AmountInput } from "@/ui/kit/fields/AmountInput";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { Select } from "@/ui/kit/fields/Select";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { type NameIn, type NameOf, type ValueAt, valueAt } from "./fieldNames";
import type { FormOf } from "./useRecordForm";

type Caption = Pick<ComponentProps<typeof FormField>, "label" | "required" | "hint" | "className">;

interface RecordFieldProps<Values, Name> extends Caption {
  form: FormOf<Values>;
  /** "city", or within a list or another record: "lineItems.3.price". */
  name: Name;
  children: (control: {
    value: ValueAt<Values, Name>;
    onChange: (value: ValueAt<Values, Name>) => void;
  }) => ReactNode;
}

/** One value of a form under its label, with the reason when it was refused. It takes any control. */
export const RecordField = <Values, const Name extends NameIn<Values>>({
  form,
  name,
  children,
  ...caption
}: RecordFieldProps<Values, Name>) => (
  <FormField {...caption} error={form.refusalOf(name, caption.label)}>
    {children({
      value: valueAt(form.values, name) as ValueAt<Values, Name>,
      onChange: (value) => form.setAt(name, value),
    })}
  </FormField>
);

export interface ReadyFieldProps<Values, Kind> extends Caption {
  form: FormOf<Values>;
  name: NameOf<Values, Kind>;
}
interface Held<Kind> {
  value: Kind;
  onChange: (value: Kind) => void;
  /** What the field holds while the record has nothing there. */
  start: unknown;
}

/** Makes a field of a control: it takes the form, the value's name and label, and whatever else the control takes. */
const readyField =
  <Kind, Control>(
    draw: (control: Omit<Control, keyof Caption>, held: Held<Kind>) => ReactNode,
    layout?: { isBeside: true },
  ) =>
  <Values,>(props: ReadyFieldProps<Values, Kind> & Omit<Control, keyof Caption | "form" | "name">) => {
    const { form, name, label, required, hint, className, ...control } = props;
    return (
      <FormField {...{ label, required, hint, className }} {...layout} error={form.refusalOf(name, label)}>
        {draw(control as unknown as Control, {
          value: valueAt(form.values, name) as Kind,
          onChange: (value) => form.setAt(name, value),
          start: valueAt(form.fields, name),
        })}
      </FormField>
    );
  };

export type Text = string | null | undefined;
type Flag = boolean | undefined;
type Amount = number | null | undefined;
type Unbound<Control> = Omit<
  Control,
  "value" | "defaultValue" | "onChange" | "onValueChange" | "checked" | "onCheckedChange" | "nothing"
>;

export const TextField = readyField<Text, Unbound<ComponentProps<typeof Input>>>(
  (input, { value, onChange }) => (
    <Input {...input} value={value ?? ""} onChange={(event) => onChange(event.target.value)} />
  ),
);

export const DateField = readyField<Text, Unbound<ComponentProps<typeof Input>>>(
  (input, { value, onChange }) => (
    <Input {...input} type="date" value={value ?? ""} onChange={(event) => onChange(event.target.value)} />
  ),
);

export const TextareaField = readyField<Text, Unbound<ComponentProps<typeof Textarea>>>(
  (input, { value, onChange }) => (
    <Textarea {...input} value={value ?? ""} onChange={(event) => onChange(event.target.value)} />
  ),
);

interface SelectFieldControl extends Unbound<ComponentProps<typeof Select>> {
  /** What stands above the options to take back the one that was chosen. */
  none?: string;
}

/** Lists of more than a few options can be searched. */
export const SelectField = readyField<Text, SelectFieldControl>(
  ({ none, options, ...select }, { value, onChange }) => (
    <Select
      {...select}
      options={none && value ? [{ value: "", label: none }, ...options] : options}
      value={value}
      onValueChange={onChange}
    />
  ),
);

const nothingFor = (start: unknown) => (start === null ? null : 0);

export const NumberField = readyField<Amount, Unbound<ComponentProps<typeof NumberInput>>>(
  (input, { value, onChange, start }) => (
    <NumberInput {...input} nothing={nothingFor(start)} value={value} onValueChange={onChange} />
  ),
);

/** Rupees. */
export const AmountField = readyField<Amount, Unbound<ComponentProps<typeof AmountInput>>>(
  (input, { value, onChange, start }) => (
    <AmountInput {...input} nothing={nothingFor(start)} value={value} onValueChange={onChange} />
  ),
);

export const CheckboxField = readyField<Flag, Unbound<ComponentProps<typeof Checkbox>>>(
  (box, { value = false, onChange }) => <Checkbox {...box} checked={value} onCheckedChange={onChange} />,
  { isBeside: true },
);

export const SwitchField = readyField<Flag, Unbound<ComponentProps<typeof ToggleSwitch>>>(
  (toggle, { value, onChange }) => <ToggleSwitch {...toggle} checked={value} onCheckedChange={onChange} />,
  { isBeside: true },
);
