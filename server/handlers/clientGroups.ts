import { defineHandlers } from "@server/api/defineHandlers";
import { checkAnyRight } from "@server/api/rights";
import { clientGroupFigures } from "@server/business/clientGroupFigures";
import { preserveChatProgress } from "@server/business/contactsInChat";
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

type Group = RecordOf<"clientGroups">;

/** The ids of a group's clients, as far as the caller sees them. */
const membersOf = (firm: Firm, groupId: string) =>
  new Set(firm.list("clientGroupMembers", { groupId }).map(({ clientId }) => clientId));

/** The group as the caller sees it: without a bill-to client whom he doesn't. */
const describe = (
  firm: Firm,
  { billToClientId = "", ...group }: Group,
  members: ReadonlySet<string> = membersOf(firm, group.id),
): ClientGroup => ({
  ...group,
  memberCount: members.size,
  ...(members.has(billToClientId) && {
    billToClientId,
    billToClientName: firm.nameOf("clients", billToClientId),
  }),
});

const rowOf = ({ id, clientCode, businessName, businessEntity }: Client): UngroupedClient => ({
  id,
  clientCode,
  businessName,
  businessEntity,
});

function link(firm: Firm, group: Group, clientIds: readonly string[]): void {
  const added = new Set(clientIds);
  preserveChatProgress(firm.unrestricted, added, () => {
    for (const clientId of added) {
      // Its contacts read of him in the portal.
      const { businessName } = firm.getEditableOrThrow("clients", clientId);
      const known = firm.unrestricted.find("clientGroupMembers", { clientId });
      if (known?.groupId === group.id) continue;
      if (known) {
        const other = firm.nameOf("clientGroups", known.groupId);
        throw new Refusal(
          "conflict",
          `${businessName} belongs to the group ${other}. Remove the client there first.`,
        );
      }
      const summary = `added ${businessName} to the client group ${group.name}`;
      firm.add("clientGroupMembers", { groupId: group.id, clientId }, { summary });
    }
  });
}

function checkBillTo(billToClientId: string | null | undefined, members: Iterable<string>): void {
  if (!billToClientId || [...members].includes(billToClientId)) return;
  refuseField("billToClientId", "Invoices can only go to a client of the group.");
}

export const clientGroups = defineHandlers<typeof clientGroupOperations>({
  "clientGroups.list": {
    right: "clientGroups:view",
    run: ({ firm, clock }) => {
      const groupOf = new Map(
        firm.list("clientGroupMembers").map(({ clientId, groupId }) => [clientId, groupId]),
      );
      const groups = new Map(
        firm.list("clientGroups").map((group) => [
          group.id,
          {
            group,
            members: new Set<string>(),
            tasks: [] as RecordOf<"tasks">[],
            invoices: [] as Invoice[],
          },
        ]),
      );
      for (const [clientId, groupId] of groupOf) groups.get(groupId)?.members.add(clientId);
      const today = clock.today();
      const clientId = new Set(groupOf.keys());
      for (const task of firm.list("tasks", { clientId })) {
        groups.get(groupOf.get(task.clientId)!)?.tasks.push(task);
      }
      for (const invoice of describeInvoices(firm, firm.list("invoices", { clientId }), today)) {
        groups.get(groupOf.get(invoice.clientId)!)?.invoices.push(invoice);
      }
      const items = [...groups.values()].map(({ group, members, tasks, invoices }) => {
        const { unpaidInvoiceCount, ...figures } = clientGroupFigures(tasks, invoices, today);
        return { ...describe(firm, group, members), ...figures };
      });
      return { items };
    },
  },
  "clientGroups.get": {
    right: "clientGroups:view",
    run: ({ firm }, { id }) => {
      const group = describe(firm, firm.getOrThrow("clientGroups", id));
      const isPartlySeen = group.memberCount < membersOf(firm.unrestricted, id).size;
      return isPartlySeen ? { ...group, isPartlySeen } : group;
    },
  },
  "clientGroups.stats": {
    right: "clientGroups:view",
    run: ({ firm, clock }, { id }) => {
      const members = membersOf(firm, firm.getOrThrow("clientGroups", id).id);
      const today = clock.today();
      const tasks = firm.list("tasks", { clientId: members });
      const invoices = describeInvoices(firm, firm.list("invoices", { clientId: members }), today);
      return { memberCount: members.size, ...clientGroupFigures(tasks, invoices, today) };
    },
  },
  "clientGroups.create": {
    right: "clientGroups:create",
    run: ({ firm }, { clientIds = [], ...fields }) =>
      firm.runInTransaction(() => {
        checkBillTo(fields.billToClientId, clientIds);
        const group = firm.add("clientGroups", fields);
        link(firm, group, clientIds);
        return describe(firm, group);
      }),
  },
  "clientGroups.update": {
    right: "clientGroups:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = describe(firm, firm.getOrThrow("clientGroups", id));
      checkEditConflict(updateClientGroupInputSchema, madeOf, before, changes);
      checkBillTo(changes.billToClientId, membersOf(firm, id));
      return describe(firm, firm.edit("clientGroups", id, changes));
    },
  },
  "clientGroups.delete": {
    right: "clientGroups:delete",
    run: ({ firm }, { id }) => {
      preserveChatProgress(firm.unrestricted, membersOf(firm.unrestricted, id), () =>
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
        link(firm, group, clientIds);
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
        preserveChatProgress(firm.unrestricted, [clientId], () =>
          firm.remove("clientGroupMembers", membership.id, { summary }),
        );
        if (group.billToClientId !== clientId) return describe(firm, group);
        // It is one change, and stands in the log once.
        const { billToClientId, ...others } = group;
        return describe(firm, firm.unrestricted.write("clientGroups", others));
      }),
  },
  "clientGroups.listMembers": {
    right: "clientGroups:view",
    run: ({ firm }, { groupId }) => {
      firm.getOrThrow("clientGroups", groupId);
      return { items: firm.list("clients", { id: membersOf(firm, groupId) }).map(rowOf) };
    },
  },
  "clientGroups.listUngroupedClients": {
    right: "clientGroups:view",
    run: ({ firm }, { q }) => {
      const grouped = new Set(firm.list("clientGroupMembers").map(({ clientId }) => clientId));
      const ungrouped = firm.search("clients", q).filter(({ id }) => !grouped.has(id));
      return { items: ungrouped.map(rowOf) };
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
      preserveChatProgress(firm.unrestricted, membersOf(firm.unrestricted, groupId), () =>
        firm.remove("clientGroupPortalContacts", id),
      );
      return { id };
    },
  },
  "clientGroupCategories.list": {
    right: "member",
    run: ({ firm }) => ({ items: firm.list("clientGroupCategories") }),
  },
  "clientGroupCategories.create": {
    right: "member",
    run: (request, { name }) => {
      checkAnyRight(request, "clientGroups:create", "clientGroups:edit", "settings:manage");
      return request.firm.add("clientGroupCategories", { name, isDefault: false });
    },
  },
});
