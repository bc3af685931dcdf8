import { type EmailAccount, emailAccountSchema } from "@/contract/emailAccounts";
import { shownAs, table } from "./table";

/** A mailbox that somebody has connected. Its mails stay where they are. */
export interface EmailAccountRecord extends EmailAccount {
  /** The app password. */
  sealed: string;
  /** What the mail server said when it refused that password. */
  refusal?: string;
  refusedAt?: string;
}

/** Nobody sees another's, whatever his rights are, and no log speaks of them. */
export const emailAccountTables = {
  emailAccounts: table(shownAs<EmailAccountRecord>(emailAccountSchema), {
    sight: { people: ["userId"] },
    noun: null,
    find: ["userId", "emailAddress"],
    order: "createdAt",
    resource: null,
  }),
};
