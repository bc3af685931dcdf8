import { defineHandlers, deleteHandler, type StaffRequest } from "@server/api/defineHandlers";
import { createClientLabelFinder } from "@server/business/clients";
import { getRevealableRecordOrThrow } from "@server/business/revealPassword";
import { checkValidityDates } from "@server/business/validity";
import { checkEditConflict } from "@server/store/editConflicts";
import type { DscRecord } from "@server/store/tables/dsc";
import { type Dsc, type dscOperations, updateDscInputSchema } from "@/contract/dsc";
import { expiryStatus } from "@/rules/expiry/expiryStatus";

/** Adds the client's name and code and today's status, and leaves out the encrypted password. */
export function describeDscs(
  { firm, clock }: Pick<StaffRequest, "firm" | "clock">,
  records: DscRecord[],
): Dsc[] {
  const findClientLabel = createClientLabelFinder(firm);
  const today = clock.today();
  return records.map(({ sealed, ...record }) => ({
    ...findClientLabel(record.clientId),
    status: expiryStatus(record.expiryDate, today),
    hasPassword: Boolean(sealed),
    ...record,
  }));
}

export const dsc = defineHandlers<typeof dscOperations>({
  "dsc.list": {
    right: "dsc:view",
    run: (request, { clientId, dscType, search }) => ({
      items: describeDscs(request, request.firm.search("dsc", search, { clientId, dscType })),
    }),
  },
  "dsc.create": {
    right: "dsc:create",
    run: (request, { password, ...fields }) => {
      checkValidityDates(fields);
      const sealed = password ? request.vault.encrypt(password) : null;
      return describeDscs(request, [request.firm.add("dsc", { ...fields, sealed })])[0];
    },
  },
  "dsc.update": {
    right: "dsc:edit",
    run: (request, { id, password, madeOf, ...changes }) => {
      const { firm, vault } = request;
      const before = firm.getOrThrow("dsc", id);
      checkEditConflict(updateDscInputSchema, madeOf, before, changes);
      checkValidityDates(changes, before);
      // Undefined leaves the stored password unchanged, and null or an empty text removes it.
      const sealed =
        password === undefined ? (before.sealed ?? null) : password ? vault.encrypt(password) : null;
      const logDetails =
        password === undefined
          ? undefined
          : { summary: `changed the password of the DSC of ${before.holderName}` };
      return describeDscs(request, [firm.edit("dsc", id, { ...changes, sealed }, logDetails)])[0];
    },
  },
  "dsc.delete": deleteHandler("dsc:delete", "dsc"),
  "dsc.revealPassword": {
    right: "anyStaff",
    run: (request, { id }) => {
      const record = getRevealableRecordOrThrow(request, "dsc", id);
      const { firm, vault } = request;
      if (!record.sealed) return { password: null };
      const password = vault.decrypt(record.sealed);
      const summary = `revealed the password of the DSC of ${record.holderName}`;
      firm.log("dsc", record, { happened: "revealed", summary });
      return { password };
    },
  },
});
