import { bankAccountTypes } from "./constants/bankAccounts";
import {
  boolean,
  coercedInteger,
  editableFields,
  type Infer,
  idSchema,
  itemsSchema,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const bankAccountFields = {
  billingOrgId: uuid(),
  bankName: text({ min: 1, max: 200 }),
  /** The name of the account holder. */
  accountName: text({ min: 1, max: 200 }),
  accountNumber: text({ min: 1, max: 50 }),
  ifsc: text({ min: 1, max: 20 }),
  branch: text({ max: 200 }).optional(),
  accountType: oneOf(bankAccountTypes).default("Current"),
  /** The position of the account in the organisation's list, starting at 0. */
  priority: coercedInteger().default(0),
};

export const bankAccountSchema = object({
  ...bankAccountFields,
  id: uuid(),
  isPrimary: boolean(),
  createdAt: text(),
  updatedAt: text(),
});
export type BankAccount = Infer<typeof bankAccountSchema>;

export const createBankAccountInputSchema = object(bankAccountFields);
export const updateBankAccountInputSchema = object({ ...editableFields(bankAccountFields), id: uuid() });
export const listBankAccountsQuerySchema = object({ billingOrgId: uuid().optional() });

export const bankAccountOperations = {
  "bankAccounts.list": get("/v1/bank-accounts", listBankAccountsQuerySchema, itemsSchema(bankAccountSchema)),
  "bankAccounts.create": post("/v1/bank-accounts", createBankAccountInputSchema, bankAccountSchema),
  "bankAccounts.update": post("/v1/bank-accounts/update", updateBankAccountInputSchema, bankAccountSchema),
  "bankAccounts.setPrimary": post("/v1/bank-accounts/set-primary", idSchema, bankAccountSchema),
  "bankAccounts.delete": post("/v1/bank-accounts/delete", idSchema, idSchema),
};
