import { randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import { needEditable, needMember, ownerKeepsRights } from "@server/business/staff";
import { answers } from "@server/door/answers";
import { checkRightsChange, grantedBy, needSettingsManager, scopeOf, staffWithin } from "@server/door/rights";
import type { Firm } from "@server/store/firm";
import { checkMadeOf } from "@server/store/madeOf";
import type { PermissionOverrideRecord, Staff } from "@server/store/tables/team";
import {
  type PermissionOverrideEntry,
  type permissionOverrideOperations,
  updatePermissionOverridesInputSchema,
} from "@/contract/permissionOverrides";
import type { Output } from "@/contract/registry";

const entryOf = ({ id, userId, ...entry }: PermissionOverrideRecord): PermissionOverrideEntry => entry;
const keyOf = ({ module, action }: PermissionOverrideEntry) => `${module}:${action}`;

function describe(firm: Firm, { id, roleId }: Staff): Output<"permissionOverrides.get"> {
  const overrides = firm.list("permissionOverrides", { userId: id });
  return {
    id,
    // Of the owner's role too: that he may do everything would show as an empty grid.
    roleDefaults: Object.fromEntries(grantedBy(firm.get("roles", roleId)?.grants ?? [])),
    overrides: overrides.map(entryOf),
  };
}

export const permissionOverrides = answers<typeof permissionOverrideOperations>({
  "permissionOverrides.get": {
    // Everybody may read his own.
    right: "member",
    run: ({ firm, caller, rights }, { id }) => {
      const scope = scopeOf(rights, "team:view") ?? "own";
      return describe(firm, needMember(firm, staffWithin(firm, scope, caller.id), id));
    },
  },
  "permissionOverrides.update": {
    right: "team:edit",
    run: (request, { id, overrides, madeOf }) => {
      const { firm } = request;
      return firm.together(() => {
        const member = needEditable(request, id);
        const stored = firm.whole.list("permissionOverrides", { userId: member.id });
        checkMadeOf(updatePermissionOverridesInputSchema, madeOf, { overrides: stored.map(entryOf) });
        const wanted = new Map(overrides.map((entry) => [keyOf(entry), entry]));
        const gone = stored.filter((entry) => !isDeepStrictEqual(wanted.get(keyOf(entry)), entryOf(entry)));
        const known = new Set(stored.filter((entry) => !gone.includes(entry)).map(keyOf));
        const added = [...wanted].flatMap(([key, entry]) => (known.has(key) ? [] : [entry]));
        if (gone.length + added.length === 0) return describe(firm, member);

        if (member.isOwner) throw ownerKeepsRights(member);
        const role = firm.get("roles", member.roleId)?.grants ?? [];
        const staff = [member];
        checkRightsChange(request, {
          staff,
          before: grantedBy(role, stored),
          after: grantedBy(role, overrides),
        });
        // What the role grants as well changes nothing yet, but would stay when the role loses it.
        checkRightsChange(request, { staff, before: grantedBy([], stored), after: grantedBy([], overrides) });

        for (const entry of gone) firm.whole.forget("permissionOverrides", entry.id);
        for (const entry of added) {
          firm.whole.write("permissionOverrides", { ...entry, id: randomUUID(), userId: member.id });
        }
        needSettingsManager(firm);
        const summary = `changed what ${member.displayName} may do`;
        firm.log("staff", member, { happened: "permissionsChanged", summary });
        return describe(firm, member);
      });
    },
  },
});
