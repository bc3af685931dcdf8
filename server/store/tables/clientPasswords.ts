import { type ClientPassword, clientPasswordSchema } from "@/contract/clientPasswords";
import { passwordMasterSchema } from "@/contract/passwordMasters";
import { shownAs, table } from "./table";

/** A client's login to a portal. It is the firm's, whoever has stored it. */
export interface ClientPasswordRecord
  extends Omit<
    ClientPassword,
    "clientName" | "clientCode" | "masterName" | "masterIsDefault" | "linkStatus" | "hasPassword"
  > {
  /** The password. */
  sealed: string;
}

export const clientPasswordTables = {
  clientPasswords: table(shownAs<ClientPasswordRecord>(clientPasswordSchema), {
    of: { clientId: "clients" },
    refers: { masterId: "passwordMasters" },
    noun: "password",
    find: ["masterId"],
    search: ["username", "link", "remark"],
    order: "createdAt",
    resource: "client-passwords",
  }),
  passwordMasters: table(passwordMasterSchema, {
    noun: "portal",
    name: "name",
    find: ["name"],
    unique: { name: "name" },
    order: "name",
    resource: "client-passwords",
  }),
};
