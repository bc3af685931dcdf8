import { defineHandlers } from "@server/api/defineHandlers";
import { createClientLabelFinder } from "@server/business/clients";
import { getRevealableRecordOrThrow } from "@server/business/revealPassword";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import type { ClientPasswordRecord } from "@server/store/tables/clientPasswords";
import {
  type ClientPassword,
  type clientPasswordOperations,
  updateClientPasswordInputSchema,
} from "@/contract/clientPasswords";

/** Adds details of the client and the portal, and leaves out the encrypted password. */
function describe(firm: Firm, records: ClientPasswordRecord[]): ClientPassword[] {
  const findClientLabel = createClientLabelFinder(firm);
  const portals = firm.detailsById("passwordMasters", "name", "link", "isDefault");
  return records.map(({ sealed, ...record }) => {
    const portal = portals.get(record.masterId);
    return {
      ...findClientLabel(record.clientId),
      masterName: portal?.name ?? "",
      masterIsDefault: portal?.isDefault ?? false,
      linkStatus: record.link && record.link === portal?.link ? "Auto" : "Manual",
      hasPassword: Boolean(sealed),
      ...record,
    };
  });
}

/** Such as "GST Portal for Silk House". */
const passwordLabel = (
  firm: Firm,
  { masterId, clientId }: Pick<ClientPasswordRecord, "masterId" | "clientId">,
) => `${firm.nameOf("passwordMasters", masterId)} for ${firm.nameOf("clients", clientId)}`;

export const clientPasswords = defineHandlers<typeof clientPasswordOperations>({
  "clientPasswords.list": {
    right: "passwords:view",
    run: ({ firm }, { clientId, search }) => {
      // Users who can't see the client get an error, because an empty list would mean that no passwords are stored.
      if (clientId) firm.getOrThrow("clients", clientId);
      return { items: describe(firm, firm.search("clientPasswords", search, { clientId })) };
    },
  },
  "clientPasswords.get": {
    right: "passwords:view",
    run: ({ firm }, { id }) => describe(firm, [firm.getOrThrow("clientPasswords", id)])[0],
  },
  "clientPasswords.create": {
    right: "passwords:create",
    run: ({ firm, vault }, { password, ...fields }) => {
      const summary = `added the password of ${passwordLabel(firm, fields)}`;
      const record = firm.add("clientPasswords", { ...fields, sealed: vault.encrypt(password) }, { summary });
      return describe(firm, [record])[0];
    },
  },
  "clientPasswords.update": {
    right: "passwords:edit",
    run: ({ firm, vault }, { id, password, madeOf, ...changes }) =>
      firm.runInTransaction(() => {
        const before = firm.getOrThrow("clientPasswords", id);
        checkEditConflict(updateClientPasswordInputSchema, madeOf, before, changes);
        const changedPart = password === undefined ? "the details of" : "the password of";
        const summary = `changed ${changedPart} ${passwordLabel(firm, before)}`;
        const sealed = password === undefined ? before.sealed : vault.encrypt(password);
        return describe(firm, [firm.edit("clientPasswords", id, { ...changes, sealed }, { summary })])[0];
      }),
  },
  "clientPasswords.delete": {
    right: "passwords:delete",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const summary = `deleted the password of ${passwordLabel(firm, firm.getOrThrow("clientPasswords", id))}`;
        firm.remove("clientPasswords", id, { summary });
        return { id };
      }),
  },
  "clientPasswords.revealPassword": {
    right: "anyStaff",
    run: (request, { id }) => {
      const record = getRevealableRecordOrThrow(request, "clientPasswords", id);
      const { firm, vault } = request;
      const password = vault.decrypt(record.sealed);
      const summary = `revealed the password of ${passwordLabel(firm, record)}`;
      firm.log("clientPasswords", record, { happened: "revealed", summary });
      return { id: record.id, password };
    },
  },
});
