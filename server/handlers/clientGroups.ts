import { defineHandlers } from "@server/api/defineHandlers";
import { checkAnyRight } from "@server/api/rights";
import { clientGroupFigures } from "@server/business/clientGroupFigures";
import { keepMessagesVisibleToContacts } from "@server/business/contactsInChat";
import { describeInvoices } from "@server/business/invoices";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal, refuseField } from "@server/store/refusal";
import type { RecordOf } from "@server/store/tables";
import {
  type ClientGroup,
  type clientGroupOperations,
  type UngroupedClient,
  updateClientGroupInputSchema,
} from "@/contract/clientGroups";
import type { Client } from "@/contract/clients";
import type { Invoice } from "@/contract/invoices";

type GroupRecord = RecordOf<"clientGroups">;

/** The ids of those clients in a group that the caller may see. */
const listClientIds = (firm: Firm, groupId: string) =>
  new Set(firm.list("clientGroupMembers", { groupId }).map(({ clientId }) => clientId));

/** Leaves out the bill-to client if the caller may not see it. */
const describe = (
  firm: Firm,
  { billToClientId = "", ...group }: GroupRecord,
  clientIds: ReadonlySet<string> = listClientIds(firm, group.id),
): ClientGroup => ({
  ...group,
  memberCount: clientIds.size,
  ...(clientIds.has(billToClientId) && {
    billToClientId,
    billToClientName: firm.nameOf("clients", billToClientId),
  }),
});

const toUngroupedClient = ({ id, clientCode, businessName, businessEntity }: Client): UngroupedClient => ({
  id,
  clientCode,
  businessName,
  businessEntity,
});

function addClientsToGroup(firm: Firm, group: GroupRecord, clientIds: readonly string[]): void {
  const newClientIds = new Set(clientIds);
  keepMessagesVisibleToContacts(firm.unrestricted, newClientIds, () => {
    for (const clientId of newClientIds) {
      // The group's contacts will see the client in the portal, so the caller must be allowed to edit the client.
      const { businessName } = firm.getEditableOrThrow("clients", clientId);
      const currentMembership = firm.unrestricted.find("clientGroupMembers", { clientId });
      if (currentMembership?.groupId === group.id) continue;
      if (currentMembership) {
        const otherGroupName = firm.nameOf("clientGroups", currentMembership.groupId);
        throw new Refusal(
          "conflict",
          `${businessName} belongs to the group ${otherGroupName}. Remove the client from that group first.`,
        );
      }
      const summary = `added ${businessName} to the client group ${group.name}`;
      firm.add("clientGroupMembers", { groupId: group.id, clientId }, { summary });
    }
  });
}

function checkBillToClient(billToClientId: string | null | undefined, clientIds: Iterable<string>): void {
  if (!billToClientId || [...clientIds].includes(billToClientId)) return;
  refuseField("billToClientId", "Choose a client that belongs to this group.");
}

export const clientGroups = defineHandlers<typeof clientGroupOperations>({
  "clientGroups.list": {
    right: "clientGroups:view",
    run: ({ firm, clock }) => {
      const groupIdByClient = new Map(
        firm.list("clientGroupMembers").map(({ clientId, groupId }) => [clientId, groupId]),
      );
      const groups = new Map(
        firm.list("clientGroups").map((group) => [
          group.id,
          {
            group,
            clientIds: new Set<string>(),
            tasks: [] as RecordOf<"tasks">[],
            invoices: [] as Invoice[],
          },
        ]),
      );
      for (const [clientId, groupId] of groupIdByClient) groups.get(groupId)?.clientIds.add(clientId);
      const today = clock.today();
      const clientId = new Set(groupIdByClient.keys());
      for (const task of firm.list("tasks", { clientId })) {
        groups.get(groupIdByClient.get(task.clientId)!)?.tasks.push(task);
      }
      for (const invoice of describeInvoices(firm, firm.list("invoices", { clientId }), today)) {
        groups.get(groupIdByClient.get(invoice.clientId)!)?.invoices.push(invoice);
      }
      const items = [...groups.values()].map(({ group, clientIds, tasks, invoices }) => {
        const { unpaidInvoiceCount, ...figures } = clientGroupFigures(tasks, invoices, today);
        return { ...describe(firm, group, clientIds), ...figures };
      });
      return { items };
    },
  },
  "clientGroups.get": {
    right: "clientGroups:view",
    run: ({ firm }, { id }) => {
      const group = describe(firm, firm.getOrThrow("clientGroups", id));
      const isPartlySeen = group.memberCount < listClientIds(firm.unrestricted, id).size;
      return isPartlySeen ? { ...group, isPartlySeen } : group;
    },
  },
  "clientGroups.stats": {
    right: "clientGroups:view",
    run: ({ firm, clock }, { id }) => {
      const clientIds = listClientIds(firm, firm.getOrThrow("clientGroups", id).id);
      const today = clock.today();
      const tasks = firm.list("tasks", { clientId: clientIds });
      const invoices = describeInvoices(firm, firm.list("invoices", { clientId: clientIds }), today);
      return { memberCount: clientIds.size, ...clientGroupFigures(tasks, invoices, today) };
    },
  },
  "clientGroups.create": {
    right: "clientGroups:create",
    run: ({ firm }, { clientIds = [], ...fields }) =>
      firm.runInTransaction(() => {
        checkBillToClient(fields.billToClientId, clientIds);
        const group = firm.add("clientGroups", fields);
        addClientsToGroup(firm, group, clientIds);
        return describe(firm, group);
      }),
  },
  "clientGroups.update": {
    right: "clientGroups:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = describe(firm, firm.getOrThrow("clientGroups", id));
      checkEditConflict(updateClientGroupInputSchema, madeOf, before, changes);
      checkBillToClient(changes.billToClientId, listClientIds(firm, id));
      return describe(firm, firm.edit("clientGroups", id, changes));
    },
  },
  "clientGroups.delete": {
    right: "clientGroups:delete",
    run: ({ firm }, { id }) => {
      keepMessagesVisibleToContacts(firm.unrestricted, listClientIds(firm.unrestricted, id), () =>
        firm.remove("clientGroups", id),
      );
      return { id };
    },
  },
  "clientGroups.linkClients": {
    right: "clientGroups:edit",
    run: ({ firm }, { groupId, clientIds }) =>
      firm.runInTransaction(() => {
        const group = firm.getEditableOrThrow("clientGroups", groupId);
        addClientsToGroup(firm, group, clientIds);
        return describe(firm, group);
      }),
  },
  "clientGroups.unlinkClient": {
    right: "clientGroups:edit",
    run: ({ firm }, { groupId, clientId }) =>
      firm.runInTransaction(() => {
        const group = firm.getOrThrow("clientGroups", groupId);
        const membership = firm.find("clientGroupMembers", { groupId, clientId });
        if (!membership) throw new Refusal("not_found", "This client isn't in the group any more.");
        const summary = `removed ${firm.nameOf("clients", clientId)} from the client group ${group.name}`;
        keepMessagesVisibleToContacts(firm.unrestricted, [clientId], () =>
          firm.remove("clientGroupMembers", membership.id, { summary }),
        );
        if (group.billToClientId !== clientId) return describe(firm, group);
        // `write` adds no log entry, because the removal is already logged.
        const { billToClientId, ...others } = group;
        return describe(firm, firm.unrestricted.write("clientGroups", others));
      }),
  },
  "clientGroups.listMembers": {
    right: "clientGroups:view",
    run: ({ firm }, { groupId }) => {
      firm.getOrThrow("clientGroups", groupId);
      return { items: firm.list("clients", { id: listClientIds(firm, groupId) }).map(toUngroupedClient) };
    },
  },
  "clientGroups.listUngroupedClients": {
    right: "clientGroups:view",
    run: ({ firm }, { q }) => {
      const grouped = new Set(firm.list("clientGroupMembers").map(({ clientId }) => clientId));
      const ungrouped = firm.search("clients", q).filter(({ id }) => !grouped.has(id));
      return { items: ungrouped.map(toUngroupedClient) };
    },
  },
  "clientGroups.listPortalContacts": {
    right: "clientGroups:view",
    run: ({ firm }, { groupId }) => {
      firm.getOrThrow("clientGroups", groupId);
      return { items: firm.list("clientGroupPortalContacts", { groupId }) };
    },
  },
  "clientGroups.createPortalContact": {
    right: "clientGroups:edit",
    run: ({ firm }, contact) => firm.add("clientGroupPortalContacts", contact),
  },
  "clientGroups.deletePortalContact": {
    right: "clientGroups:edit",
    run: ({ firm }, { id }) => {
      const { groupId } = firm.getOrThrow("clientGroupPortalContacts", id);
      firm.getEditableOrThrow("clientGroups", groupId);
      keepMessagesVisibleToContacts(firm.unrestricted, listClientIds(firm.unrestricted, groupId), () =>
        firm.remove("clientGroupPortalContacts", id),
      );
      return { id };
    },
  },
  "clientGroupCategories.list": {
    right: "anyStaff",
    run: ({ firm }) => ({ items: firm.list("clientGroupCategories") }),
  },
  "clientGroupCategories.create": {
    right: "anyStaff",
    run: (request, { name }) => {
      checkAnyRight(request, "clientGroups:create", "clientGroups:edit", "settings:manage");
      return request.firm.add("clientGroupCategories", { name, isDefault: false });
    },
  },
});
