import { COUNTRIES, CURRENCIES } from "@/contract/constants/clients";
import { STATE_NAMES } from "@/rules/clients/gstin";
import { optionsFromNames, withCurrent } from "@/ui/kit/fields/selectOptions";
import { valueAt } from "@/ui/records/fieldPaths";
import { PicklistField, type PicklistFieldProps } from "@/ui/records/PicklistField";
import { SelectField, type Text, type TypedFieldProps } from "@/ui/records/RecordFields";

interface FieldProps<Values> extends TypedFieldProps<Values, Text> {
  placeholder?: string;
  emptyOptionLabel?: string;
}

const held = <Values,>({ form, name }: FieldProps<Values>) => String(valueAt(form.values, name) ?? "");

/** One of India's states, or whatever else the record holds. */
export const StateField = <Values,>(field: FieldProps<Values>) => (
  <SelectField
    placeholder="Select.."
    emptyOptionLabel={field.required ? undefined : "None"}
    {...field}
    options={optionsFromNames(STATE_NAMES, held(field))}
  />
);

export const CountryField = <Values,>(field: FieldProps<Values>) => (
  <SelectField placeholder="Select.." {...field} options={optionsFromNames(COUNTRIES, held(field))} />
);

export const CurrencyField = <Values,>(field: FieldProps<Values>) => (
  <SelectField placeholder="Select currency" {...field} options={withCurrent(CURRENCIES, held(field))} />
);

/** What a business is by law. */
export const EntityField = <Values,>(field: Omit<PicklistFieldProps<Values>, "list" | "noun">) => (
  <PicklistField {...field} list="business_entities" noun="business entity" />
);
