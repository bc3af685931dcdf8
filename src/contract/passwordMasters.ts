import {
  boolean,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  madeOf,
  object,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** A portal or website for which clients' passwords are stored. */
export const passwordMasterSchema = object({
  id: uuid(),
  name: text(),
  link: text().optional(),
  /** Built-in records can't be changed or deleted. */
  isDefault: boolean(),
  createdAt: text(),
  updatedAt: text(),
});
export type PasswordMaster = Infer<typeof passwordMasterSchema>;

const passwordMasterFields = { name: text({ min: 1, max: 200 }), link: text({ max: 500 }).optional() };
export const createPasswordMasterInputSchema = object(passwordMasterFields);
export const updatePasswordMasterInputSchema = object({
  ...passwordMasterFields,
  id: uuid(),
  madeOf: madeOf(),
});

export const passwordMasterOperations = {
  "passwordMasters.list": get(
    "/v1/client-passwords/masters",
    emptyOutputSchema,
    itemsSchema(passwordMasterSchema),
  ),
  "passwordMasters.create": post(
    "/v1/client-passwords/masters",
    createPasswordMasterInputSchema,
    passwordMasterSchema,
  ),
  "passwordMasters.update": post(
    "/v1/client-passwords/masters/update",
    updatePasswordMasterInputSchema,
    passwordMasterSchema,
  ),
  "passwordMasters.delete": post("/v1/client-passwords/masters/delete", idSchema, idSchema),
};
