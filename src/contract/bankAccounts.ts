import { bankAccountTypes } from "./choices/bankAccounts";
import {
  boolean,
  coercedInteger,
  editable,
  idSchema,
  itemsOf,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const bankAccountFields = {
  billingOrgId: uuid(),
  bankName: text({ min: 1, max: 200 }),
  /** The name in which the account is held. */
  accountName: text({ min: 1, max: 200 }),
  accountNumber: text({ min: 1, max: 50 }),
  ifsc: text({ min: 1, max: 20 }),
  branch: text({ max: 200 }).optional(),
  accountType: oneOf(bankAccountTypes).default("Current"),
  /** Its place among the organisation's accounts, from 0. */
  priority: coercedInteger().default(0),
};

export const bankAccountSchema = object({
  ...bankAccountFields,
  id: uuid(),
  /** The organisation's main account. */
  isPrimary: boolean(),
  createdAt: text(),
  updatedAt: text(),
});
export type BankAccount = Read<typeof bankAccountSchema>;

export const createBankAccountInputSchema = object(bankAccountFields);
export const updateBankAccountInputSchema = object({ ...editable(bankAccountFields), id: uuid() });
export const listBankAccountsQuerySchema = object({ billingOrgId: uuid().optional() });

export const bankAccountOperations = {
  "bankAccounts.list": get("/v1/bank-accounts", listBankAccountsQuerySchema, itemsOf(bankAccountSchema)),
  "bankAccounts.create": post("/v1/bank-accounts", createBankAccountInputSchema, bankAccountSchema),
  "bankAccounts.update": post("/v1/bank-accounts/update", updateBankAccountInputSchema, bankAccountSchema),
  "bankAccounts.setPrimary": post("/v1/bank-accounts/set-primary", idSchema, bankAccountSchema),
  "bankAccounts.delete": post("/v1/bank-accounts/delete", idSchema, idSchema),
};
