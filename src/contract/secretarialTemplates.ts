import { AUTO_PLACEHOLDERS, templateFieldTypes, templateKinds } from "./choices/secretarialTemplates";
import {
  emptyOutputSchema,
  idSchema,
  integer,
  itemsOf,
  listOf,
  matching,
  number,
  object,
  oneOf,
  type Read,
  text,
  trimmed,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const isAutomatic = (key: string) => AUTO_PLACEHOLDERS.some((placeholder) => placeholder === key);

/** A placeholder that the user fills in when drafting from the template. */
const templateFieldSchema = object({
  /** The key, as it stands between double braces in the text. */
  k: matching(
    /^[a-z][a-z0-9_]{0,39}$/,
    "Placeholder names use lowercase letters, digits and _ (e.g. bank_name).",
  ).refine((key) => !isAutomatic(key), "This placeholder is filled in automatically."),
  /** The label. */
  l: trimmed({ min: 1, max: 200 }),
  t: oneOf(templateFieldTypes),
  /** The options of a "select". */
  o: listOf(trimmed({ min: 1, max: 200 }), { max: 50 }).optional(),
});
export type TemplateField = Read<typeof templateFieldSchema>;

const templateFields = {
  title: trimmed({ min: 1, max: 300 }),
  kind: oneOf(templateKinds),
  subject: trimmed({ max: 500 }),
  body: trimmed({ min: 1, max: 20_000 }),
  fields: listOf(templateFieldSchema, { max: 40 }).refine(
    (fields) => new Set(fields.map(({ k }) => k)).size === fields.length,
    "Each placeholder can be listed once.",
  ),
};

/** The text of a resolution, from which the firm drafts for any company. */
export const secretarialTemplateSchema = object({
  ...templateFields,
  id: uuid(),
  /** As for companies. */
  version: number(),
  createdAt: text(),
  updatedAt: text(),
});
export type SecretarialTemplate = Read<typeof secretarialTemplateSchema>;

export const createSecretarialTemplateInputSchema = object(templateFields);
/** An update sends the whole template. */
export const updateSecretarialTemplateInputSchema = object({
  ...templateFields,
  id: uuid(),
  version: integer({ positive: true }),
});

export const secretarialTemplateOperations = {
  "secretarial.templates.list": get(
    "/v1/secretarial/templates",
    emptyOutputSchema,
    itemsOf(secretarialTemplateSchema),
  ),
  "secretarial.templates.create": post(
    "/v1/secretarial/templates",
    createSecretarialTemplateInputSchema,
    secretarialTemplateSchema,
  ),
  "secretarial.templates.update": post(
    "/v1/secretarial/templates/update",
    updateSecretarialTemplateInputSchema,
    secretarialTemplateSchema,
  ),
  "secretarial.templates.delete": post("/v1/secretarial/templates/delete", idSchema, emptyOutputSchema),
};
