import {
  boolean,
  coercedInteger,
  email,
  emptyOutputSchema,
  idSchema,
  itemsOf,
  number,
  object,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const connectEmailAccountInputSchema = object({
  emailAddress: email(),
  displayName: text({ max: 200 }).optional(),
  imapHost: text({ min: 1, max: 255 }),
  imapPort: coercedInteger({ positive: true }).default(993),
  imapSecure: boolean().default(true),
  smtpHost: text({ min: 1, max: 255 }),
  smtpPort: coercedInteger({ positive: true }).default(465),
  smtpSecure: boolean().default(true),
  /** The provider's app password, for both servers. No answer ever holds it. */
  password: text({ min: 1, max: 500 }),
});

export const emailAccountSchema = object({
  id: uuid(),
  userId: uuid(),
  emailAddress: text(),
  displayName: text().optional(),
  imapHost: text(),
  imapPort: number(),
  imapSecure: boolean(),
  smtpHost: text(),
  smtpPort: number(),
  smtpSecure: boolean(),
  lastSyncedAt: text().optional(),
  createdAt: text(),
  updatedAt: text(),
});
export type EmailAccount = Read<typeof emailAccountSchema>;

export const emailAccountOperations = {
  "emailAccounts.list": get("/v1/email/accounts", emptyOutputSchema, itemsOf(emailAccountSchema)),
  "emailAccounts.connect": post("/v1/email/accounts", connectEmailAccountInputSchema, emailAccountSchema),
  "emailAccounts.delete": post("/v1/email/accounts/delete", idSchema, emptyOutputSchema),
};
