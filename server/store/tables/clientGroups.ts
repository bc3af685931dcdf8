import {
  type ClientGroup,
  clientGroupCategorySchema,
  clientGroupPortalContactSchema,
  clientGroupSchema,
} from "@/contract/clientGroups";
import { own, shownAs, table } from "./table";

type ClientGroupRecord = Omit<
  ClientGroup,
  "memberCount" | "billToClientName" | "openTasks" | "overdueTasks" | "outstandingAmount"
>;

/** Who sees the client sees that he is in the group. */
interface Membership {
  id: string;
  groupId: string;
  clientId: string;
}

export const clientGroupTables = {
  clientGroups: table(shownAs<ClientGroupRecord>(clientGroupSchema), {
    refers: { billToClientId: "clients" },
    unlinks: ["billToClientId"],
    gathers: ["clientGroupMembers", "clientId"],
    noun: "client group",
    name: "name",
    find: ["billToClientId"],
    order: "name",
    resource: "client-groups",
  }),
  clientGroupMembers: table(own<Membership>(), {
    of: { clientId: "clients", groupId: "clientGroups" },
    noun: "group membership",
    order: "groupId",
    resource: "client-groups",
  }),
  clientGroupPortalContacts: table(clientGroupPortalContactSchema, {
    of: { groupId: "clientGroups" },
    noun: "portal contact",
    name: ["firstName", "lastName"],
    find: ["email"],
    order: "firstName",
    resource: "client-groups",
  }),
  clientGroupCategories: table(clientGroupCategorySchema, {
    noun: "client group category",
    name: "name",
    find: ["name"],
    unique: { name: "name" },
    order: "name",
    resource: "settings",
  }),
};
