export const templateKinds = [
  "Board resolution",
  "Shareholders' resolution",
  "Resolution by circulation",
] as const;
export type TemplateKind = (typeof templateKinds)[number];

export const templateFieldTypes = ["text", "textarea", "date", "number", "select"] as const;
export type TemplateFieldType = (typeof templateFieldTypes)[number];

/** Placeholders that are filled in automatically, from the company's registers and the signing details. */
export const AUTO_PLACEHOLDERS = [
  "company_name",
  "cin",
  "registered_office",
  "meeting_date",
  "meeting_day",
  "meeting_time",
  "venue",
  "signatory_name",
  "signatory_designation",
  "signatory_din",
  "signatory_address",
] as const;
export type AutoPlaceholder = (typeof AUTO_PLACEHOLDERS)[number];
