import { type License, licenseSchema } from "@/contract/licenses";
import { table, withRecordType } from "./table";

export type LicenseRecord = Omit<License, "clientName" | "clientCode" | "status">;

export const licenseTables = {
  licenses: table(withRecordType<LicenseRecord>(licenseSchema), {
    parents: { clientId: "clients" },
    noun: "license",
    name: "licenseName",
    search: ["licenseName", "registrationNo"],
    order: "expiryDate",
    resource: "licenses",
  }),
};
