import { isDeepStrictEqual } from "node:util";
import { defineHandlers } from "@server/api/defineHandlers";
import { applyOverrides, checkRightsChange } from "@server/api/rights";
import { systemRoles } from "@server/api/systemRoles";
import { checkEditConflict } from "@server/store/editConflicts";
import { Refusal } from "@server/store/refusal";
import type { RoleRecord } from "@server/store/tables/team";
import { type Role, type roleOperations, updateRoleInputSchema } from "@/contract/roles";
import { listGrants } from "@/rules/team/permissionOverrides";

function describe({ grants, ...role }: RoleRecord): Role {
  const permissions: Role["permissions"] = {};
  for (const { module, action, scope } of grants) {
    permissions[module] = { ...permissions[module], [action]: scope };
  }
  return { ...role, permissions };
}

/** Default roles come first, starting with the one that has most rights. */
function sortPosition({ name, isSystem }: RoleRecord): number {
  return isSystem ? systemRoles.findIndex((role) => role.name === name) : systemRoles.length;
}

export const roles = defineHandlers<typeof roleOperations>({
  "roles.list": {
    right: "anyStaff",
    run: ({ firm }) =>
      firm
        .list("roles")
        .toSorted((a, b) => sortPosition(a) - sortPosition(b))
        .map(describe),
  },
  "roles.create": {
    right: "settings:manage",
    run: (request, { name, description, grants }) => {
      const { firm } = request;
      checkRightsChange(request, { staff: [], before: new Map(), after: applyOverrides(grants) });
      return describe(firm.add("roles", { name, description: description || null, isSystem: false, grants }));
    },
  },
  "roles.update": {
    right: "settings:manage",
    run: (request, { id, name, description, grants, madeOf }) => {
      const { firm } = request;
      const stored = firm.getOrThrow("roles", id);
      checkEditConflict(updateRoleInputSchema, madeOf, { ...stored, grants: listGrants(describe(stored)) });
      if (stored.isSystem && name !== undefined && name !== stored.name) {
        throw new Refusal("conflict", "Default roles can't be renamed.");
      }
      const before = applyOverrides(stored.grants);
      const after = applyOverrides(grants);
      if (!isDeepStrictEqual(before, after)) {
        checkRightsChange(request, { staff: firm.unrestricted.list("staff", { roleId: id }), before, after });
      }
      return describe(
        firm.edit("roles", id, { name, description: description === "" ? null : description, grants }),
      );
    },
  },
  "roles.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) => {
      const role = firm.getOrThrow("roles", id);
      if (role.isSystem) throw new Refusal("conflict", "Default roles can't be deleted.");
      const members = firm.unrestricted.list("staff", { roleId: id });
      if (members.length > 0) {
        const memberNames = members.length === 1 ? members[0].displayName : `${members.length} people`;
        throw new Refusal(
          "conflict",
          `This role can't be deleted, because ${memberNames} still ${members.length === 1 ? "has" : "have"} it. Give them another role first.`,
        );
      }
      firm.remove("roles", id);
      return {};
    },
  },
});
