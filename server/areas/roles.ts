import { randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import { answers } from "@server/answers";
import type { RoleRecord } from "@server/records";
import { Refusal } from "@server/refusal";
import { checkRightsChange, grantedBy } from "@server/rights";
import type { Firm } from "@server/store";
import type { Role, roleOperations } from "@/contract/roles";

const ROLE = "This role";

function describe({ grants, ...role }: RoleRecord): Role {
  const permissions: Role["permissions"] = {};
  for (const { module, action, scope } of grants) {
    permissions[module] = { ...permissions[module], [action]: scope };
  }
  return { ...role, permissions };
}

/** Staff name their role, so no two may share a name. */
function refuseTakenName(firm: Firm, name: string, id?: string): void {
  const other = firm.find("roles", { name });
  if (other && other.id !== id)
    throw new Refusal("conflict", `There is already a role named "${other.name}".`);
}

export const roles = answers<typeof roleOperations>({
  "roles.list": { right: "member", run: ({ firm }) => firm.list("roles").map(describe) },
  "roles.create": {
    right: "settings:manage",
    run: (request, { name, description, grants }) => {
      const { firm } = request;
      refuseTakenName(firm, name);
      checkRightsChange(request, { staff: [], before: new Map(), after: grantedBy(grants) });
      const role = { id: randomUUID(), name, description: description || null, isSystem: false, grants };
      return describe(
        firm.change("roles", role, { action: "role.created", summary: `added the role ${name}` }),
      );
    },
  },
  "roles.update": {
    right: "settings:manage",
    run: (request, { id, name, description, grants }) => {
      const { firm } = request;
      const stored = firm.need("roles", id, ROLE);
      if (name !== undefined && name !== stored.name) {
        if (stored.isSystem) throw new Refusal("conflict", "Default roles can't be renamed.");
        refuseTakenName(firm, name, id);
      }
      const before = grantedBy(stored.grants);
      const after = grantedBy(grants);
      if (!isDeepStrictEqual(before, after)) {
        checkRightsChange(request, { staff: firm.list("staff", { roleId: id }), before, after });
      }
      const role = {
        ...stored,
        name: name ?? stored.name,
        description: description === undefined ? stored.description : description || null,
        grants,
      };
      const summary = `changed the role ${role.name}`;
      return describe(firm.change("roles", role, { action: "role.updated", summary }));
    },
  },
  "roles.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) => {
      const role = firm.need("roles", id, ROLE);
      if (role.isSystem) throw new Refusal("conflict", "Default roles can't be deleted.");
      const holders = firm.list("staff", { roleId: id });
      if (holders.length > 0) {
        const who = holders.length === 1 ? holders[0].displayName : `${holders.length} people`;
        throw new Refusal(
          "conflict",
          `${who} still ${holders.length === 1 ? "has" : "have"} this role. Give another one first.`,
        );
      }
      firm.remove("roles", role, { action: "role.deleted", summary: `deleted the role ${role.name}` });
      return {};
    },
  },
});
