import { linkStatuses } from "./constants/clientPasswords";
import {
  boolean,
  editableFields,
  type Infer,
  idSchema,
  itemsSchema,
  madeOf,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const clientPasswordFields = {
  /** The portal or website: the id of a `PasswordMaster`. */
  masterId: uuid(),
  link: text({ max: 500 }).optional(),
  username: text({ min: 1, max: 200 }),
  password: text({ min: 1, max: 500 }),
  remark: text({ max: 2000 }).optional(),
};
const { password: _password, ...fieldsWithoutPassword } = clientPasswordFields;

/** A client's login for a portal. Only `clientPasswords.revealPassword` returns the password. */
export const clientPasswordSchema = object({
  ...fieldsWithoutPassword,
  id: uuid(),
  clientId: uuid(),
  clientName: text(),
  clientCode: text(),
  masterName: text(),
  masterIsDefault: boolean(),
  linkStatus: oneOf(linkStatuses),
  hasPassword: boolean(),
  createdAt: text(),
  updatedAt: text(),
});
export type ClientPassword = Infer<typeof clientPasswordSchema>;

export const listClientPasswordsQuerySchema = object({
  clientId: uuid().optional(),
  search: text({ max: 200 }).optional(),
});
export const createClientPasswordInputSchema = object({ ...clientPasswordFields, clientId: uuid() });
export const updateClientPasswordInputSchema = object({
  ...editableFields(clientPasswordFields),
  id: uuid(),
  madeOf: madeOf(),
});
export const revealClientPasswordOutputSchema = object({ id: uuid(), password: text() });

export const clientPasswordOperations = {
  "clientPasswords.list": get(
    "/v1/client-passwords",
    listClientPasswordsQuerySchema,
    itemsSchema(clientPasswordSchema),
  ),
  "clientPasswords.create": post(
    "/v1/client-passwords",
    createClientPasswordInputSchema,
    clientPasswordSchema,
  ),
  "clientPasswords.update": post(
    "/v1/client-passwords/update",
    updateClientPasswordInputSchema,
    clientPasswordSchema,
  ),
  "clientPasswords.delete": post("/v1/client-passwords/delete", idSchema, idSchema),
  // A POST request, so that the password isn't cached.
  "clientPasswords.revealPassword": post(
    "/v1/client-passwords/reveal-password",
    idSchema,
    revealClientPasswordOutputSchema,
  ),
  "clientPasswords.get": get("/v1/client-passwords/detail", idSchema, clientPasswordSchema),
};
