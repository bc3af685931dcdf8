import { isDeepStrictEqual } from "node:util";
import { answers } from "@server/door/answers";
import { checkRightsChange, grantedBy } from "@server/door/rights";
import { systemRoles } from "@server/door/systemRoles";
import { checkMadeOf } from "@server/store/madeOf";
import { Refusal } from "@server/store/refusal";
import type { RoleRecord } from "@server/store/tables/team";
import { type Role, type roleOperations, updateRoleInputSchema } from "@/contract/roles";
import { grantsIn } from "@/rules/team/overrides";

function describe({ grants, ...role }: RoleRecord): Role {
  const permissions: Role["permissions"] = {};
  for (const { module, action, scope } of grants) {
    permissions[module] = { ...permissions[module], [action]: scope };
  }
  return { ...role, permissions };
}

/** Those that every firm has come first, from the one with most rights down. */
function place({ name, isSystem }: RoleRecord): number {
  return isSystem ? systemRoles.findIndex((role) => role.name === name) : systemRoles.length;
}

export const roles = answers<typeof roleOperations>({
  "roles.list": {
    right: "member",
    run: ({ firm }) =>
      firm
        .list("roles")
        .toSorted((a, b) => place(a) - place(b))
        .map(describe),
  },
  "roles.create": {
    right: "settings:manage",
    run: (request, { name, description, grants }) => {
      const { firm } = request;
      checkRightsChange(request, { staff: [], before: new Map(), after: grantedBy(grants) });
      return describe(firm.add("roles", { name, description: description || null, isSystem: false, grants }));
    },
  },
  "roles.update": {
    right: "settings:manage",
    run: (request, { id, name, description, grants, madeOf }) => {
      const { firm } = request;
      const stored = firm.need("roles", id);
      checkMadeOf(updateRoleInputSchema, madeOf, { ...stored, grants: grantsIn(describe(stored)) });
      if (stored.isSystem && name !== undefined && name !== stored.name) {
        throw new Refusal("conflict", "Default roles can't be renamed.");
      }
      const before = grantedBy(stored.grants);
      const after = grantedBy(grants);
      if (!isDeepStrictEqual(before, after)) {
        checkRightsChange(request, { staff: firm.whole.list("staff", { roleId: id }), before, after });
      }
      return describe(
        firm.edit("roles", id, { name, description: description === "" ? null : description, grants }),
      );
    },
  },
  "roles.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) => {
      const role = firm.need("roles", id);
      if (role.isSystem) throw new Refusal("conflict", "Default roles can't be deleted.");
      const holders = firm.whole.list("staff", { roleId: id });
      if (holders.length > 0) {
        const who = holders.length === 1 ? holders[0].displayName : `${holders.length} people`;
        throw new Refusal(
          "conflict",
          `${who} still ${holders.length === 1 ? "has" : "have"} this role. Give another one first.`,
        );
      }
      firm.remove("roles", id);
      return {};
    },
  },
});
