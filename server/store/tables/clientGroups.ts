import {
  type ClientGroup,
  clientGroupCategorySchema,
  clientGroupPortalContactSchema,
  clientGroupSchema,
} from "@/contract/clientGroups";
import { serverOnly, storedAs, table } from "./table";

type ClientGroupRecord = Omit<
  ClientGroup,
  "memberCount" | "billToClientName" | "openTasks" | "overdueTasks" | "outstandingAmount"
>;

/** A client's membership in a group. It is visible to everyone who sees the client. */
interface GroupMembership {
  id: string;
  groupId: string;
  clientId: string;
}

export const clientGroupTables = {
  clientGroups: table(storedAs<ClientGroupRecord>(clientGroupSchema), {
    references: { billToClientId: "clients" },
    clearedReferences: ["billToClientId"],
    groupLinks: ["clientGroupMembers", "clientId"],
    noun: "client group",
    name: "name",
    indexes: ["billToClientId"],
    order: "name",
    resource: "client-groups",
  }),
  clientGroupMembers: table(serverOnly<GroupMembership>(), {
    parents: { clientId: "clients", groupId: "clientGroups" },
    noun: "group membership",
    order: "groupId",
    resource: "client-groups",
  }),
  clientGroupPortalContacts: table(clientGroupPortalContactSchema, {
    parents: { groupId: "clientGroups" },
    noun: "portal contact",
    name: ["firstName", "lastName"],
    indexes: ["email"],
    order: "firstName",
    resource: "client-groups",
  }),
  clientGroupCategories: table(clientGroupCategorySchema, {
    noun: "client group category",
    name: "name",
    indexes: ["name"],
    unique: { name: "name" },
    order: "name",
    resource: "settings",
  }),
};
