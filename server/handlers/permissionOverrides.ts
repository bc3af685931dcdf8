import { randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import { defineHandlers } from "@server/api/defineHandlers";
import {
  applyOverrides,
  checkHasSettingsManager,
  checkRightsChange,
  getGrantedScope,
  resolveScope,
} from "@server/api/rights";
import {
  getEditableMemberOrThrow,
  getMemberInScopeOrThrow,
  ownerRightsRefusal,
} from "@server/business/staff";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import type { PermissionOverrideRecord, StaffMember } from "@server/store/tables/team";
import {
  type PermissionOverrideEntry,
  type permissionOverrideOperations,
  updatePermissionOverridesInputSchema,
} from "@/contract/permissionOverrides";
import type { Output } from "@/contract/registry";

const toEntry = ({ id, userId, ...entry }: PermissionOverrideRecord): PermissionOverrideEntry => entry;
const rightKey = ({ module, action }: PermissionOverrideEntry) => `${module}:${action}`;

function describe(firm: Firm, { id, roleId }: StaffMember): Output<"permissionOverrides.get"> {
  const overrides = firm.list("permissionOverrides", { userId: id });
  return {
    id,
    // The firm's owner has one right to everything instead of the rights of their role. The screen can't list it, so
    // for the owner too, it shows the rights of the role.
    roleDefaults: Object.fromEntries(applyOverrides(firm.get("roles", roleId)?.grants ?? [])),
    overrides: overrides.map(toEntry),
  };
}

export const permissionOverrides = defineHandlers<typeof permissionOverrideOperations>({
  "permissionOverrides.get": {
    // All staff members can read their own rights.
    right: "anyStaff",
    run: ({ firm, caller, rights }, { id }) => {
      const scope = getGrantedScope(rights, "team:view") ?? "own";
      return describe(firm, getMemberInScopeOrThrow(firm, resolveScope(firm, scope, caller.id), id));
    },
  },
  "permissionOverrides.update": {
    right: "team:edit",
    run: (request, { id, overrides, madeOf }) => {
      const { firm } = request;
      return firm.runInTransaction(() => {
        const member = getEditableMemberOrThrow(request, id);
        const stored = firm.unrestricted.list("permissionOverrides", { userId: member.id });
        checkEditConflict(updatePermissionOverridesInputSchema, madeOf, { overrides: stored.map(toEntry) });
        const newEntries = new Map(overrides.map((entry) => [rightKey(entry), entry]));
        const removedOverrides = stored.filter(
          (entry) => !isDeepStrictEqual(newEntries.get(rightKey(entry)), toEntry(entry)),
        );
        const unchangedKeys = new Set(
          stored.filter((entry) => !removedOverrides.includes(entry)).map(rightKey),
        );
        const addedEntries = [...newEntries].flatMap(([key, entry]) =>
          unchangedKeys.has(key) ? [] : [entry],
        );
        if (removedOverrides.length + addedEntries.length === 0) return describe(firm, member);

        if (member.isOwner) throw ownerRightsRefusal(member);
        const roleGrants = firm.get("roles", member.roleId)?.grants ?? [];
        const staff = [member];
        checkRightsChange(request, {
          staff,
          before: applyOverrides(roleGrants, stored),
          after: applyOverrides(roleGrants, overrides),
        });
        // Also check rights that the role already grants. The change has no effect now, but the member would keep these
        // rights when the role loses them.
        checkRightsChange(request, {
          staff,
          before: applyOverrides([], stored),
          after: applyOverrides([], overrides),
        });

        for (const entry of removedOverrides)
          firm.unrestricted.deletePermanently("permissionOverrides", entry.id);
        for (const entry of addedEntries) {
          firm.unrestricted.write("permissionOverrides", { ...entry, id: randomUUID(), userId: member.id });
        }
        checkHasSettingsManager(firm);
        const summary = `changed the permissions of ${member.displayName}`;
        firm.log("staff", member, { happened: "permissionsChanged", summary });
        return describe(firm, member);
      });
    },
  },
});
