import { defineHandlers, deleteHandler, type StaffRequest } from "@server/api/defineHandlers";
import { createClientLabelFinder } from "@server/business/clients";
import { checkValidityDates } from "@server/business/validity";
import { checkEditConflict } from "@server/store/editConflicts";
import type { LicenseRecord } from "@server/store/tables/licenses";
import { type License, type licenseOperations, updateLicenseInputSchema } from "@/contract/licenses";
import { expiryStatus } from "@/rules/expiry/expiryStatus";

/** Adds the client's name and code, and whether the licence has expired or expires soon. */
function describe({ firm, clock }: StaffRequest, records: LicenseRecord[]): License[] {
  const findClientLabel = createClientLabelFinder(firm);
  const today = clock.today();
  return records.map((record) => ({
    ...findClientLabel(record.clientId),
    status: expiryStatus(record.expiryDate, today),
    ...record,
  }));
}

export const licenses = defineHandlers<typeof licenseOperations>({
  "licenses.list": {
    right: "license:view",
    run: (request, { clientId, search }) => ({
      items: describe(request, request.firm.search("licenses", search, { clientId })),
    }),
  },
  "licenses.create": {
    right: "license:create",
    run: (request, fields) => {
      checkValidityDates(fields);
      return describe(request, [request.firm.add("licenses", fields)])[0];
    },
  },
  "licenses.update": {
    right: "license:edit",
    run: (request, { id, madeOf, ...changes }) => {
      const before = request.firm.getOrThrow("licenses", id);
      checkEditConflict(updateLicenseInputSchema, madeOf, before, changes);
      checkValidityDates(changes, before);
      return describe(request, [request.firm.edit("licenses", id, changes)])[0];
    },
  },
  "licenses.delete": deleteHandler("license:delete", "licenses"),
});
