import { type EmailAccount, emailAccountSchema } from "@/contract/emailAccounts";
import { storedAs, table } from "./table";

/** A mailbox that a user has connected. Its mails stay on the mail server. */
export interface EmailAccountRecord extends EmailAccount {
  /** The encrypted app password. */
  sealed: string;
  /** The mail server's error message when it refused the password. */
  refusal?: string;
  refusedAt?: string;
}

/** Users see only their own mailboxes, whatever their rights are. The audit log doesn't mention them. */
export const emailAccountTables = {
  emailAccounts: table(storedAs<EmailAccountRecord>(emailAccountSchema), {
    visibility: { staffFields: ["userId"] },
    noun: null,
    indexes: ["userId", "emailAddress"],
    order: "createdAt",
    resource: null,
  }),
};
