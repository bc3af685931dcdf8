import { type License, licenseSchema } from "@/contract/licenses";
import { shownAs, table } from "./table";

export type LicenseRecord = Omit<License, "clientName" | "clientCode" | "status">;

export const licenseTables = {
  licenses: table(shownAs<LicenseRecord>(licenseSchema), {
    of: { clientId: "clients" },
    noun: "license",
    name: "licenseName",
    search: ["licenseName", "registrationNo"],
    order: "expiryDate",
    resource: "licenses",
  }),
};
