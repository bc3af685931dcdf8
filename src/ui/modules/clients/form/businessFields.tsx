import { COUNTRIES, CURRENCIES } from "@/contract/choices/clients";
import { STATES } from "@/rules/clients/gstin";
import { namedOptions, withCurrent } from "@/ui/kit/fields/selectOptions";
import { valueAt } from "@/ui/records/fieldNames";
import { PicklistField, type PicklistFieldProps } from "@/ui/records/PicklistField";
import { type ReadyFieldProps, SelectField, type Text } from "@/ui/records/RecordFields";

interface FieldProps<Values> extends ReadyFieldProps<Values, Text> {
  placeholder?: string;
  none?: string;
}

const held = <Values,>({ form, name }: FieldProps<Values>) => String(valueAt(form.values, name) ?? "");

/** One of India's states, or whatever else the record holds. */
export const StateField = <Values,>(field: FieldProps<Values>) => (
  <SelectField
    placeholder="Select.."
    none={field.required ? undefined : "None"}
    {...field}
    options={namedOptions(STATES, held(field))}
  />
);

export const CountryField = <Values,>(field: FieldProps<Values>) => (
  <SelectField placeholder="Select.." {...field} options={namedOptions(COUNTRIES, held(field))} />
);

export const CurrencyField = <Values,>(field: FieldProps<Values>) => (
  <SelectField placeholder="Select currency" {...field} options={withCurrent(CURRENCIES, held(field))} />
);

/** What a business is by law. */
export const EntityField = <Values,>(field: Omit<PicklistFieldProps<Values>, "list" | "noun">) => (
  <PicklistField {...field} list="business_entities" noun="business entity" />
);
