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

const entryOf = ({ id, userId, ...entry }: PermissionOverrideRecord): PermissionOverrideEntry => entry;
const keyOf = ({ module, action }: PermissionOverrideEntry) => `${module}:${action}`;

function describe(firm: Firm, { id, roleId }: StaffMember): Output<"permissionOverrides.get"> {
  const overrides = firm.list("permissionOverrides", { userId: id });
  return {
    id,
    // Of the owner's role too: that he may do everything would show as an empty grid.
    roleDefaults: Object.fromEntries(applyOverrides(firm.get("roles", roleId)?.grants ?? [])),
    overrides: overrides.map(entryOf),
  };
}

export const permissionOverrides = defineHandlers<typeof permissionOverrideOperations>({
  "permissionOverrides.get": {
    // Everybody may read his own.
    right: "member",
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
        checkEditConflict(updatePermissionOverridesInputSchema, madeOf, { overrides: stored.map(entryOf) });
        const wanted = new Map(overrides.map((entry) => [keyOf(entry), entry]));
        const gone = stored.filter((entry) => !isDeepStrictEqual(wanted.get(keyOf(entry)), entryOf(entry)));
        const known = new Set(stored.filter((entry) => !gone.includes(entry)).map(keyOf));
        const added = [...wanted].flatMap(([key, entry]) => (known.has(key) ? [] : [entry]));
        if (gone.length + added.length === 0) return describe(firm, member);

        if (member.isOwner) throw ownerRightsRefusal(member);
        const role = firm.get("roles", member.roleId)?.grants ?? [];
        const staff = [member];
        checkRightsChange(request, {
          staff,
          before: applyOverrides(role, stored),
          after: applyOverrides(role, overrides),
        });
        // What the role grants as well changes nothing yet, but would stay when the role loses it.
        checkRightsChange(request, {
          staff,
          before: applyOverrides([], stored),
          after: applyOverrides([], overrides),
        });

        for (const entry of gone) firm.unrestricted.deletePermanently("permissionOverrides", entry.id);
        for (const entry of added) {
          firm.unrestricted.write("permissionOverrides", { ...entry, id: randomUUID(), userId: member.id });
        }
        checkHasSettingsManager(firm);
        const summary = `changed what ${member.displayName} may do`;
        firm.log("staff", member, { happened: "permissionsChanged", summary });
        return describe(firm, member);
      });
    },
  },
});
