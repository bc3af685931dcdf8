import {
  boolean,
  coercedInteger,
  email,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  number,
  object,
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
  /** The app password from the mail provider, for both servers. The API never returns it. */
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
export type EmailAccount = Infer<typeof emailAccountSchema>;

export const emailAccountOperations = {
  "emailAccounts.list": get("/v1/email/accounts", emptyOutputSchema, itemsSchema(emailAccountSchema)),
  "emailAccounts.connect": post("/v1/email/accounts", connectEmailAccountInputSchema, emailAccountSchema),
  "emailAccounts.delete": post("/v1/email/accounts/delete", idSchema, emptyOutputSchema),
};
