import { defineHandlers } from "@server/api/defineHandlers";
import { checkAnyRight } from "@server/api/rights";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import { type passwordMasterOperations, updatePasswordMasterInputSchema } from "@/contract/passwordMasters";

function getCustomPortalOrThrow(firm: Firm, id: string, deniedAction: string) {
  const portal = firm.getOrThrow("passwordMasters", id);
  if (portal.isDefault) throw new Refusal("conflict", `Default portals can't be ${deniedAction}.`);
  return portal;
}

export const passwordMasters = defineHandlers<typeof passwordMasterOperations>({
  "passwordMasters.list": {
    right: "anyStaff",
    run: ({ firm }) => ({ items: firm.list("passwordMasters") }),
  },
  "passwordMasters.create": {
    right: "anyStaff",
    run: (request, fields) => {
      checkAnyRight(request, "passwords:create", "settings:manage");
      return request.firm.add("passwordMasters", { ...fields, isDefault: false });
    },
  },
  "passwordMasters.update": {
    right: "settings:manage",
    run: ({ firm }, { id, name, link, madeOf }) =>
      firm.runInTransaction(() => {
        const before = getCustomPortalOrThrow(firm, id, "changed");
        checkEditConflict(updatePasswordMasterInputSchema, madeOf, before);
        // The app always sends both fields, so a missing link was cleared.
        const portal = firm.edit("passwordMasters", id, { name, link: link ?? null });
        if (link && before.link && link !== before.link) {
          // Passwords with the portal's old link get the new one. `write` doesn't change their `updatedAt`, which shows
          // how old a password is.
          const passwords = firm.unrestricted.list("clientPasswords", { masterId: id });
          for (const password of passwords.filter((password) => password.link === before.link)) {
            firm.unrestricted.write("clientPasswords", { ...password, link });
          }
        }
        return portal;
      }),
  },
  "passwordMasters.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const { name } = getCustomPortalOrThrow(firm, id, "deleted");
        const { length: count } = firm.unrestricted.list("clientPasswords", { masterId: id });
        if (count > 0) {
          const usage = count === 1 ? "1 password uses" : `${count} passwords use`;
          throw new Refusal(
            "conflict",
            `${name} can't be deleted, because ${usage} it. Choose another portal there first.`,
          );
        }
        firm.remove("passwordMasters", id);
        return { id };
      }),
  },
});
