import { clientsShown } from "@server/business/clients";
import { needReveal } from "@server/business/revealing";
import { checkValidity } from "@server/business/validity";
import { answers, deletes, type MemberRequest } from "@server/door/answers";
import { checkMadeOf } from "@server/store/madeOf";
import type { DscRecord } from "@server/store/tables/dsc";
import { type Dsc, type dscOperations, updateDscInputSchema } from "@/contract/dsc";
import { expiryStatus } from "@/rules/expiry/expiryStatus";

/** Adds to certificates whose they are and how they stand today. The secret itself stays here. */
export function describeDscs(
  { firm, clock }: Pick<MemberRequest, "firm" | "clock">,
  records: DscRecord[],
): Dsc[] {
  const clientOf = clientsShown(firm);
  const today = clock.today();
  return records.map(({ sealed, ...record }) => ({
    ...clientOf(record.clientId),
    status: expiryStatus(record.expiryDate, today),
    hasPassword: Boolean(sealed),
    ...record,
  }));
}

export const dsc = answers<typeof dscOperations>({
  "dsc.list": {
    right: "dsc:view",
    run: (request, { clientId, dscType, search }) => ({
      items: describeDscs(request, request.firm.search("dsc", search, { clientId, dscType })),
    }),
  },
  "dsc.create": {
    right: "dsc:create",
    run: (request, { password, ...fields }) => {
      checkValidity(fields);
      const sealed = password ? request.vault.seal(password) : null;
      return describeDscs(request, [request.firm.add("dsc", { ...fields, sealed })])[0];
    },
  },
  "dsc.update": {
    right: "dsc:edit",
    run: (request, { id, password, madeOf, ...changes }) => {
      const { firm, vault } = request;
      const before = firm.need("dsc", id);
      checkMadeOf(updateDscInputSchema, madeOf, before, changes);
      checkValidity(changes, before);
      // Without a word about it the stored one stays; an emptied one goes.
      const sealed =
        password === undefined ? (before.sealed ?? null) : password ? vault.seal(password) : null;
      const told =
        password === undefined
          ? undefined
          : { summary: `changed the password of the DSC of ${before.holderName}` };
      return describeDscs(request, [firm.edit("dsc", id, { ...changes, sealed }, told)])[0];
    },
  },
  "dsc.delete": deletes("dsc:delete", "dsc"),
  "dsc.revealPassword": {
    right: "member",
    run: (request, { id }) => {
      const record = needReveal(request, "dsc", id);
      const { firm, vault } = request;
      if (!record.sealed) return { password: null };
      const password = vault.open(record.sealed);
      const summary = `revealed the password of the DSC of ${record.holderName}`;
      firm.log("dsc", record, { happened: "revealed", summary });
      return { password };
    },
  },
});
