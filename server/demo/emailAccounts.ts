import { GMAIL } from "@/contract/constants/emailAccounts";
import type { Demo } from "./demoFirm";
import { OWNER } from "./staff";

/** The mailboxes of the demo firm's owner. Only the first one is already connected to Kavlo. */
export const MAILBOXES = [
  { address: OWNER.email, password: "ravisownmailbox1" },
  { address: "accounts@iyerqureshi.example", password: "mintlamprosekite" },
];

export function fillEmailAccounts({ context, as, at }: Demo): void {
  const [{ address, password }] = MAILBOXES;
  const firm = as(OWNER.name, at(-30, "09:40"));
  firm.add("emailAccounts", {
    ...GMAIL,
    userId: firm.find("staff", { email: OWNER.email })!.id,
    emailAddress: address,
    sealed: context.vault.encrypt(password),
  });
}
