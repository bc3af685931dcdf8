import { type Dsc, dscSchema } from "@/contract/dsc";
import { shownAs, table } from "./table";

export interface DscRecord extends Omit<Dsc, "clientName" | "clientCode" | "status" | "hasPassword"> {
  /** The token's password. */
  sealed?: string | null;
}

export const dscTables = {
  dsc: table(shownAs<DscRecord>(dscSchema), {
    of: { clientId: "clients" },
    refers: { holderContactId: "clientContacts" },
    portal: "own",
    noun: "DSC",
    name: "holderName",
    find: ["dscType"],
    search: ["displayId", "holderName"],
    order: "expiryDate",
    resource: "dsc",
  }),
};
