import { answers } from "@server/door/answers";
import { needOneOf } from "@server/door/rights";
import type { Firm } from "@server/store/firm";
import { checkMadeOf } from "@server/store/madeOf";
import { Refusal } from "@server/store/refusal";
import { type passwordMasterOperations, updatePasswordMasterInputSchema } from "@/contract/passwordMasters";

function needOwnPortal(firm: Firm, id: string, change: string) {
  const portal = firm.need("passwordMasters", id);
  if (portal.isDefault) throw new Refusal("conflict", `Default portals can't be ${change}.`);
  return portal;
}

export const passwordMasters = answers<typeof passwordMasterOperations>({
  "passwordMasters.list": {
    right: "member",
    run: ({ firm }) => ({ items: firm.list("passwordMasters") }),
  },
  "passwordMasters.create": {
    right: "member",
    run: (request, fields) => {
      needOneOf(request, "passwords:create", "settings:manage");
      return request.firm.add("passwordMasters", { ...fields, isDefault: false });
    },
  },
  "passwordMasters.update": {
    right: "settings:manage",
    run: ({ firm }, { id, name, link, madeOf }) =>
      firm.together(() => {
        const before = needOwnPortal(firm, id, "changed");
        checkMadeOf(updatePasswordMasterInputSchema, madeOf, before);
        // It comes whole: a link that isn't there was emptied.
        const portal = firm.edit("passwordMasters", id, { name, link: link ?? null });
        if (link && before.link && link !== before.link) {
          // Passwords that took its address follow it, and are as old as before.
          const followers = firm.whole.list("clientPasswords", { masterId: id });
          for (const password of followers.filter((each) => each.link === before.link)) {
            firm.whole.write("clientPasswords", { ...password, link });
          }
        }
        return portal;
      }),
  },
  "passwordMasters.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) =>
      firm.together(() => {
        const { name } = needOwnPortal(firm, id, "deleted");
        const { length: count } = firm.whole.list("clientPasswords", { masterId: id });
        if (count > 0) {
          const use = count === 1 ? "1 password uses" : `${count} passwords use`;
          throw new Refusal("conflict", `${use} ${name}. Choose another portal there first.`);
        }
        firm.remove("passwordMasters", id);
        return { id };
      }),
  },
});
