import { linkStatuses } from "./choices/clientPasswords";
import { boolean, editable, idSchema, itemsOf, madeOf, object, oneOf, type Read, text, uuid } from "./fields";
import { get, post } from "./operation";

const clientPasswordFields = {
  /** The portal or website, a password master. */
  masterId: uuid(),
  link: text({ max: 500 }).optional(),
  username: text({ min: 1, max: 200 }),
  password: text({ min: 1, max: 500 }),
  remark: text({ max: 2000 }).optional(),
};
const { password: _secret, ...openFields } = clientPasswordFields;

/** A client's login to a portal. The password itself comes from a reveal alone. */
export const clientPasswordSchema = object({
  ...openFields,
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
export type ClientPassword = Read<typeof clientPasswordSchema>;

export const listClientPasswordsQuerySchema = object({
  clientId: uuid().optional(),
  search: text({ max: 200 }).optional(),
});
export const createClientPasswordInputSchema = object({ ...clientPasswordFields, clientId: uuid() });
export const updateClientPasswordInputSchema = object({
  ...editable(clientPasswordFields),
  id: uuid(),
  madeOf: madeOf(),
});
export const revealClientPasswordOutputSchema = object({ id: uuid(), password: text() });

export const clientPasswordOperations = {
  "clientPasswords.list": get(
    "/v1/client-passwords",
    listClientPasswordsQuerySchema,
    itemsOf(clientPasswordSchema),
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
  // A POST, so that no cache keeps it.
  "clientPasswords.revealPassword": post(
    "/v1/client-passwords/reveal-password",
    idSchema,
    revealClientPasswordOutputSchema,
  ),
  "clientPasswords.get": get("/v1/client-passwords/detail", idSchema, clientPasswordSchema),
};
