import { type ClientPassword, clientPasswordSchema } from "@/contract/clientPasswords";
import { passwordMasterSchema } from "@/contract/passwordMasters";
import { storedAs, table } from "./table";

/** A client's login for a government portal. It belongs to the firm, not to the user who stored it. */
export interface ClientPasswordRecord
  extends Omit<
    ClientPassword,
    "clientName" | "clientCode" | "masterName" | "masterIsDefault" | "linkStatus" | "hasPassword"
  > {
  /** The encrypted password. */
  sealed: string;
}

export const clientPasswordTables = {
  clientPasswords: table(storedAs<ClientPasswordRecord>(clientPasswordSchema), {
    parents: { clientId: "clients" },
    references: { masterId: "passwordMasters" },
    noun: "password",
    indexes: ["masterId"],
    search: ["username", "link", "remark"],
    order: "createdAt",
    resource: "client-passwords",
  }),
  passwordMasters: table(passwordMasterSchema, {
    noun: "portal",
    name: "name",
    indexes: ["name"],
    unique: { name: "name" },
    order: "name",
    resource: "client-passwords",
  }),
};
