import { GMAIL } from "@/contract/constants/emailAccounts";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

/** The mailboxes of the demo firm's owner. Only the first one is already connected to Kavlo. */
export const OWNER_MAILBOXES = [
  { address: OWNER.email, password: "ravisownmailbox1" },
  { address: "accounts@iyerqureshi.example", password: "mintlamprosekite" },
];

export function fillEmailAccounts({ context, recordsAs, timestampAt }: DemoFirm): void {
  const [{ address, password }] = OWNER_MAILBOXES;
  const firm = recordsAs(OWNER.name, timestampAt(-30, "09:40"));
  firm.add("emailAccounts", {
    ...GMAIL,
    userId: firm.find("staff", { email: OWNER.email })!.id,
    emailAddress: address,
    sealed: context.vault.encrypt(password),
  });
}
