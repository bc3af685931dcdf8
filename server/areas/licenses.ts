import { clientsShown } from "@server/business/clients";
import { checkValidity } from "@server/business/validity";
import { answers, deletes, type MemberRequest } from "@server/door/answers";
import { checkMadeOf } from "@server/store/madeOf";
import type { LicenseRecord } from "@server/store/tables/licenses";
import { type License, type licenseOperations, updateLicenseInputSchema } from "@/contract/licenses";
import { expiryStatus } from "@/rules/expiry/expiryStatus";

/** Adds to licences whose they are and how they stand today. */
function describe({ firm, clock }: MemberRequest, records: LicenseRecord[]): License[] {
  const clientOf = clientsShown(firm);
  const today = clock.today();
  return records.map((record) => ({
    ...clientOf(record.clientId),
    status: expiryStatus(record.expiryDate, today),
    ...record,
  }));
}

export const licenses = answers<typeof licenseOperations>({
  "licenses.list": {
    right: "license:view",
    run: (request, { clientId, search }) => ({
      items: describe(request, request.firm.search("licenses", search, { clientId })),
    }),
  },
  "licenses.create": {
    right: "license:create",
    run: (request, fields) => {
      checkValidity(fields);
      return describe(request, [request.firm.add("licenses", fields)])[0];
    },
  },
  "licenses.update": {
    right: "license:edit",
    run: (request, { id, madeOf, ...changes }) => {
      const before = request.firm.need("licenses", id);
      checkMadeOf(updateLicenseInputSchema, madeOf, before, changes);
      checkValidity(changes, before);
      return describe(request, [request.firm.edit("licenses", id, changes)])[0];
    },
  },
  "licenses.delete": deletes("license:delete", "licenses"),
});
