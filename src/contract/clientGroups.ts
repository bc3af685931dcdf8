import {
  boolean,
  editable,
  email,
  emptyOutputSchema,
  idSchema,
  integer,
  itemsOf,
  listOf,
  madeOf,
  mobile,
  number,
  object,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const clientGroupFields = {
  name: text({ min: 1, max: 200 }),
  code: text({ max: 50 }).optional(),
  /** A category's name, not its id. */
  category: text({ max: 100 }).optional(),
  internalNotes: text({ max: 2000 }).optional(),
  /** The member that the group's invoices go to unless another one is chosen. */
  billToClientId: uuid().optional(),
};

const count = () => integer({ min: 0 });

export const clientGroupSchema = object({
  ...clientGroupFields,
  id: uuid(),
  memberCount: count(),
  billToClientName: text().optional(),
  /** Only the list of all groups holds these three; a single group's figures come from its stats. */
  openTasks: count().optional(),
  overdueTasks: count().optional(),
  outstandingAmount: number().optional(),
  /** Set on a single group of which the user sees some clients only. Changing it takes all of them. */
  isPartlySeen: boolean().optional(),
  createdAt: text(),
  updatedAt: text(),
});
export type ClientGroup = Read<typeof clientGroupSchema>;

export const createClientGroupInputSchema = object({
  ...clientGroupFields,
  clientIds: listOf(uuid(), { max: 200 }).optional(),
});
/** Members come and go by linking and unlinking. */
export const updateClientGroupInputSchema = object({
  ...editable(clientGroupFields),
  id: uuid(),
  madeOf: madeOf(),
});

export const clientGroupStatsSchema = object({
  memberCount: count(),
  openTasks: count(),
  overdueTasks: count(),
  /** What the members owe, in rupees, over so many invoices. */
  outstandingAmount: number(),
  unpaidInvoiceCount: count(),
});

export const linkClientsToGroupInputSchema = object({
  groupId: uuid(),
  clientIds: listOf(uuid(), { min: 1, max: 200 }),
});
export const unlinkClientFromGroupInputSchema = object({ groupId: uuid(), clientId: uuid() });

/** A client's row among a group's members and among the clients of no group. */
export const ungroupedClientSchema = object({
  id: uuid(),
  clientCode: text(),
  businessName: text(),
  businessEntity: text(),
});
export type UngroupedClient = Read<typeof ungroupedClientSchema>;
export const listGroupMembersQuerySchema = object({ groupId: uuid() });
export const listUngroupedClientsQuerySchema = object({ q: text({ max: 200 }).optional() });

export const createClientGroupPortalContactInputSchema = object({
  groupId: uuid(),
  firstName: text({ min: 1, max: 200 }),
  lastName: text({ max: 200 }).optional(),
  email: email(320),
  mobile: mobile({ max: 20 }).optional(),
});
/** A person who sees every client of the group in the client portal. */
export const clientGroupPortalContactSchema = object({
  ...createClientGroupPortalContactInputSchema.shape,
  id: uuid(),
  createdAt: text(),
});
export type ClientGroupPortalContact = Read<typeof clientGroupPortalContactSchema>;
export const listClientGroupPortalContactsQuerySchema = object({ groupId: uuid() });

export const clientGroupCategorySchema = object({
  id: uuid(),
  name: text(),
  /** Built in. */
  isDefault: boolean(),
});
export const createClientGroupCategoryInputSchema = object({ name: text({ min: 1, max: 100 }) });

export const clientGroupOperations = {
  "clientGroups.list": get("/v1/client-groups", emptyOutputSchema, itemsOf(clientGroupSchema)),
  "clientGroups.get": get("/v1/client-groups/detail", idSchema, clientGroupSchema),
  "clientGroups.stats": get("/v1/client-groups/stats", idSchema, clientGroupStatsSchema),
  "clientGroups.create": post("/v1/client-groups", createClientGroupInputSchema, clientGroupSchema),
  "clientGroups.update": post("/v1/client-groups/update", updateClientGroupInputSchema, clientGroupSchema),
  "clientGroups.delete": post("/v1/client-groups/delete", idSchema, idSchema),
  "clientGroups.linkClients": post(
    "/v1/client-groups/link-clients",
    linkClientsToGroupInputSchema,
    clientGroupSchema,
  ),
  "clientGroups.unlinkClient": post(
    "/v1/client-groups/unlink-client",
    unlinkClientFromGroupInputSchema,
    clientGroupSchema,
  ),
  "clientGroups.listMembers": get(
    "/v1/client-groups/members",
    listGroupMembersQuerySchema,
    itemsOf(ungroupedClientSchema),
  ),
  "clientGroups.listUngroupedClients": get(
    "/v1/client-groups/ungrouped-clients",
    listUngroupedClientsQuerySchema,
    itemsOf(ungroupedClientSchema),
  ),
  "clientGroups.listPortalContacts": get(
    "/v1/client-groups/portal-contacts",
    listClientGroupPortalContactsQuerySchema,
    itemsOf(clientGroupPortalContactSchema),
  ),
  "clientGroups.createPortalContact": post(
    "/v1/client-groups/portal-contacts",
    createClientGroupPortalContactInputSchema,
    clientGroupPortalContactSchema,
  ),
  "clientGroups.deletePortalContact": post("/v1/client-groups/portal-contacts/delete", idSchema, idSchema),
  "clientGroupCategories.list": get(
    "/v1/client-groups/categories",
    emptyOutputSchema,
    itemsOf(clientGroupCategorySchema),
  ),
  "clientGroupCategories.create": post(
    "/v1/client-groups/categories",
    createClientGroupCategoryInputSchema,
    clientGroupCategorySchema,
  ),
};
