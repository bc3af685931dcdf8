import { defineHandlers, deleteHandler, type MemberRequest } from "@server/api/defineHandlers";
import { createClientLabelFinder } from "@server/business/clients";
import { getRevealableRecordOrThrow } from "@server/business/revealPassword";
import { checkValidityDates } from "@server/business/validity";
import { checkEditConflict } from "@server/store/editConflicts";
import type { DscRecord } from "@server/store/tables/dsc";
import { type Dsc, type dscOperations, updateDscInputSchema } from "@/contract/dsc";
import { expiryStatus } from "@/rules/expiry/expiryStatus";

/** Adds to certificates whose they are and how they stand today. The secret itself stays here. */
export function describeDscs(
  { firm, clock }: Pick<MemberRequest, "firm" | "clock">,
  records: DscRecord[],
): Dsc[] {
  const clientOf = createClientLabelFinder(firm);
  const today = clock.today();
  return records.map(({ sealed, ...record }) => ({
    ...clientOf(record.clientId),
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
      // Without a word about it the stored one stays; an emptied one goes.
      const sealed =
        password === undefined ? (before.sealed ?? null) : password ? vault.encrypt(password) : null;
      const told =
        password === undefined
          ? undefined
          : { summary: `changed the password of the DSC of ${before.holderName}` };
      return describeDscs(request, [firm.edit("dsc", id, { ...changes, sealed }, told)])[0];
    },
  },
  "dsc.delete": deleteHandler("dsc:delete", "dsc"),
  "dsc.revealPassword": {
    right: "member",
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
