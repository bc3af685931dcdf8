import { type Dsc, dscSchema } from "@/contract/dsc";
import { storedAs, table } from "./table";

export interface DscRecord extends Omit<Dsc, "clientName" | "clientCode" | "status" | "hasPassword"> {
  /** The encrypted password of the DSC token. */
  sealed?: string | null;
}

export const dscTables = {
  dsc: table(storedAs<DscRecord>(dscSchema), {
    parents: { clientId: "clients" },
    references: { holderContactId: "clientContacts" },
    portal: "own",
    noun: "DSC",
    name: "holderName",
    indexes: ["dscType"],
    search: ["displayId", "holderName"],
    order: "expiryDate",
    resource: "dsc",
  }),
};
