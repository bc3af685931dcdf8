import { randomUUID } from "node:crypto";
import { answers } from "@server/answers";
import { clientToChange, clientToRead, visibleClients } from "@server/clientAccess";
import type { ClientAssignment, Staff } from "@server/records";
import type { Firm } from "@server/store";
import type { ClientAssignee, clientAssigneeOperations } from "@/contract/clientAssignees";
import { describeMember } from "./team";

function describe(firm: Firm, assignment: ClientAssignment, member: Staff): ClientAssignee {
  const { firstName, lastName, designation, department, role: teamRole } = describeMember(firm, member);
  return { ...assignment, firstName, lastName, designation, department, teamRole };
}

export const clientAssignees = answers<typeof clientAssigneeOperations>({
  "clientAssignees.list": {
    right: "clients:view",
    run: (request, { clientId }) => {
      const { firm } = request;
      const assignments = firm.list("clientAssignees", { clientId: clientToRead(request, clientId).id });
      const userIds = new Set(assignments.map(({ userId }) => userId));
      const items = firm
        .list("staff", { id: userIds })
        .flatMap((member) =>
          assignments
            .filter(({ userId }) => userId === member.id)
            .map((assignment) => describe(firm, assignment, member)),
        );
      return { items };
    },
  },
  "clientAssignees.listByUser": {
    right: "clients:view",
    run: (request, { userId }) => {
      const { firm } = request;
      const assignments = firm.list("clientAssignees", { userId, clientId: visibleClients(request) });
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
    run: (request, { role, ...ids }) => {
      const { firm } = request;
      const client = clientToChange(request, ids.clientId);
      const member = firm.need("staff", ids.userId, "This member of your staff");
      const assignment = { id: randomUUID(), clientId: client.id, userId: member.id, role };
      const known = firm
        .list("clientAssignees", { clientId: client.id, userId: member.id })
        .find((other) => other.role === role);
      if (known) return describe(firm, known, member);
      const summary = `assigned ${member.displayName} to ${client.businessName} as ${role}`;
      firm.change("clientAssignees", assignment, { action: "clientAssignees.added", summary });
      return describe(firm, assignment, member);
    },
  },
  "clientAssignees.remove": {
    right: "clients:edit",
    run: (request, { id }) => {
      const { firm } = request;
      const assignment = firm.need("clientAssignees", id, "This assignment");
      const client = clientToChange(request, assignment.clientId);
      const name = firm.names("staff").get(assignment.userId);
      const summary = `took ${name} off ${client.businessName} as ${assignment.role}`;
      firm.remove("clientAssignees", assignment, { action: "clientAssignees.removed", summary });
      return {};
    },
  },
});
