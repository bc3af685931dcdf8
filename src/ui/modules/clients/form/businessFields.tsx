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

const currentValue = <Values,>({ form, name }: FieldProps<Values>) =>
  String(valueAt(form.values, name) ?? "");

/** Offers the Indian states, and the current value if it isn't one of them. */
export const StateField = <Values,>(field: FieldProps<Values>) => (
  <SelectField
    placeholder="Select.."
    emptyOptionLabel={field.required ? undefined : "None"}
    {...field}
    options={optionsFromNames(STATE_NAMES, currentValue(field))}
  />
);

export const CountryField = <Values,>(field: FieldProps<Values>) => (
  <SelectField placeholder="Select.." {...field} options={optionsFromNames(COUNTRIES, currentValue(field))} />
);

export const CurrencyField = <Values,>(field: FieldProps<Values>) => (
  <SelectField
    placeholder="Select currency"
    {...field}
    options={withCurrent(CURRENCIES, currentValue(field))}
  />
);

/** The legal form of a business, such as "Private Limited Company". */
export const BusinessEntityField = <Values,>(field: Omit<PicklistFieldProps<Values>, "list" | "noun">) => (
  <PicklistField {...field} list="business_entities" noun="business entity" />
);
