import { AUTO_PLACEHOLDERS, templateFieldTypes, templateKinds } from "./constants/secretarialTemplates";
import {
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  listOf,
  number,
  object,
  oneOf,
  text,
  textMatching,
  trimmedText,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const isAutoPlaceholder = (key: string) => AUTO_PLACEHOLDERS.some((placeholder) => placeholder === key);

/** A placeholder that the user fills in when creating a document from the template. */
const templateFieldSchema = object({
  /** The placeholder's key. In the template's text it is written in double braces, such as "{{bank_name}}". */
  k: textMatching(
    /^[a-z][a-z0-9_]{0,39}$/,
    "Placeholder names use lowercase letters, digits and _ (e.g. bank_name).",
  ).refine((key) => !isAutoPlaceholder(key), "This placeholder is filled in automatically."),
  /** The label. */
  l: trimmedText({ min: 1, max: 200 }),
  t: oneOf(templateFieldTypes),
  /** The options, if the type is "select". */
  o: listOf(trimmedText({ min: 1, max: 200 }), { max: 50 }).optional(),
});
export type TemplateField = Infer<typeof templateFieldSchema>;

const templateFields = {
  title: trimmedText({ min: 1, max: 300 }),
  kind: oneOf(templateKinds),
  subject: trimmedText({ max: 500 }),
  body: trimmedText({ min: 1, max: 20_000 }),
  fields: listOf(templateFieldSchema, { max: 40 }).refine(
    (fields) => new Set(fields.map(({ k }) => k)).size === fields.length,
    "Each placeholder can be listed once.",
  ),
};

/** The text of a resolution, from which the firm creates documents for any company. */
export const secretarialTemplateSchema = object({
  ...templateFields,
  id: uuid(),
  /** Increases with every change. The server refuses an update that names an older version. */
  version: number(),
  createdAt: text(),
  updatedAt: text(),
});
export type SecretarialTemplate = Infer<typeof secretarialTemplateSchema>;

export const createSecretarialTemplateInputSchema = object(templateFields);
/** An update must contain the whole template. */
export const updateSecretarialTemplateInputSchema = object({
  ...templateFields,
  id: uuid(),
  version: integer({ positive: true }),
});

export const secretarialTemplateOperations = {
  "secretarial.templates.list": get(
    "/v1/secretarial/templates",
    emptyOutputSchema,
    itemsSchema(secretarialTemplateSchema),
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
