import { type License, licenseSchema } from "@/contract/licenses";
import { storedAs, table } from "./table";

export type LicenseRecord = Omit<License, "clientName" | "clientCode" | "status">;

export const licenseTables = {
  licenses: table(storedAs<LicenseRecord>(licenseSchema), {
    parents: { clientId: "clients" },
    noun: "license",
    name: "licenseName",
    search: ["licenseName", "registrationNo"],
    order: "expiryDate",
    resource: "licenses",
  }),
};
