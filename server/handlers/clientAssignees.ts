import { defineHandlers } from "@server/api/defineHandlers";
import { checkStillInFirm } from "@server/business/staff";
import type { Firm } from "@server/store/firm";
import type { ClientAssignment } from "@server/store/tables/clients";
import type { StaffMember } from "@server/store/tables/team";
import type { ClientAssignee, clientAssigneeOperations } from "@/contract/clientAssignees";
import { describeMember } from "./team";

function describe(firm: Firm, assignment: ClientAssignment, member: StaffMember): ClientAssignee {
  const { firstName, lastName, designation, department, role: teamRole } = describeMember(firm, member);
  return { ...assignment, firstName, lastName, designation, department, teamRole };
}

export function listClientAssignees(firm: Firm, clientId: string): ClientAssignee[] {
  firm.getOrThrow("clients", clientId);
  const assignments = firm.list("clientAssignees", { clientId });
  const userIds = new Set(assignments.map(({ userId }) => userId));
  // Unrestricted, because the client portal shows these staff members, but its users can't read the staff list.
  return firm.unrestricted
    .list("staff", { id: userIds })
    .flatMap((member) =>
      assignments
        .filter(({ userId }) => userId === member.id)
        .map((assignment) => describe(firm, assignment, member)),
    );
}

export const clientAssignees = defineHandlers<typeof clientAssigneeOperations>({
  "clientAssignees.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => ({ items: listClientAssignees(firm, clientId) }),
  },
  "clientAssignees.listByUser": {
    right: "clients:view",
    run: ({ firm }, { userId }) => {
      const assignments = firm.list("clientAssignees", { userId });
      const clientIds = new Set(assignments.map(({ clientId }) => clientId));
      const items = firm
        .list("clients", { id: clientIds })
        .flatMap(({ businessName, clientCode, status, ...client }) =>
          assignments
            .filter(({ clientId }) => clientId === client.id)
            .map(({ id, role }) => ({ id, clientId: client.id, businessName, clientCode, status, role })),
        );
      return { items };
    },
  },
  "clientAssignees.add": {
    right: "clients:edit",
    run: ({ firm }, { clientId, userId, role }) => {
      const client = firm.getOrThrow("clients", clientId);
      const member = firm.getOrThrow("staff", userId);
      const existingAssignment = firm
        .list("clientAssignees", { clientId, userId })
        .find((other) => other.role === role);
      if (!existingAssignment) checkStillInFirm(firm, userId);
      const summary = `assigned ${member.displayName} to ${client.businessName} as ${role}`;
      const assignment =
        existingAssignment ?? firm.add("clientAssignees", { clientId, userId, role }, { summary });
      return describe(firm, assignment, member);
    },
  },
  "clientAssignees.remove": {
    right: "clients:edit",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const { clientId, userId, role } = firm.getOrThrow("clientAssignees", id);
        const { assignedTo, ...client } = firm.unrestricted.getOrThrow("clients", clientId);
        const summary = `removed ${firm.nameOf("staff", userId)} from ${client.businessName} as ${role}`;
        firm.remove("clientAssignees", id, { summary });
        // `assignedTo` also lets a staff member see the client, so it is cleared with their last role.
        const hasNoRole = !firm.unrestricted.find("clientAssignees", { clientId, userId });
        if (hasNoRole && assignedTo === userId) firm.unrestricted.write("clients", client);
        return {};
      }),
  },
});
