import {
  boolean,
  editableFields,
  email,
  emptyOutputSchema,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  listOf,
  madeOf,
  mobile,
  number,
  object,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const clientGroupFields = {
  name: text({ min: 1, max: 200 }),
  code: text({ max: 50 }).optional(),
  /** The name of a category, not its id. */
  category: text({ max: 100 }).optional(),
  internalNotes: text({ max: 2000 }).optional(),
  /** The client in the group who gets its invoices by default. */
  billToClientId: uuid().optional(),
};

const nonNegativeInteger = () => integer({ min: 0 });

export const clientGroupSchema = object({
  ...clientGroupFields,
  id: uuid(),
  memberCount: nonNegativeInteger(),
  billToClientName: text().optional(),
  /** Only the list of all groups has these three fields. For a single group, `clientGroups.stats` returns them. */
  openTasks: nonNegativeInteger().optional(),
  overdueTasks: nonNegativeInteger().optional(),
  outstandingAmount: number().optional(),
  /** True if the user can't see all clients of the group, and therefore can't edit the group. Absent in lists. */
  isPartlySeen: boolean().optional(),
  createdAt: text(),
  updatedAt: text(),
});
export type ClientGroup = Infer<typeof clientGroupSchema>;

export const createClientGroupInputSchema = object({
  ...clientGroupFields,
  clientIds: listOf(uuid(), { max: 200 }).optional(),
});
/** The clients of a group are changed with `clientGroups.linkClients` and `clientGroups.unlinkClient`. */
export const updateClientGroupInputSchema = object({
  ...editableFields(clientGroupFields),
  id: uuid(),
  madeOf: madeOf(),
});

export const clientGroupStatsSchema = object({
  memberCount: nonNegativeInteger(),
  openTasks: nonNegativeInteger(),
  overdueTasks: nonNegativeInteger(),
  /** The sum of the clients' unpaid invoices, in rupees. */
  outstandingAmount: number(),
  unpaidInvoiceCount: nonNegativeInteger(),
});

export const linkClientsToGroupInputSchema = object({
  groupId: uuid(),
  clientIds: listOf(uuid(), { min: 1, max: 200 }),
});
export const unlinkClientFromGroupInputSchema = object({ groupId: uuid(), clientId: uuid() });

/** A client in the list of a group's members, or of clients without a group. */
export const ungroupedClientSchema = object({
  id: uuid(),
  clientCode: text(),
  businessName: text(),
  businessEntity: text(),
});
export type UngroupedClient = Infer<typeof ungroupedClientSchema>;
export const listGroupMembersQuerySchema = object({ groupId: uuid() });
export const listUngroupedClientsQuerySchema = object({ q: text({ max: 200 }).optional() });

export const createClientGroupPortalContactInputSchema = object({
  groupId: uuid(),
  firstName: text({ min: 1, max: 200 }),
  lastName: text({ max: 200 }).optional(),
  email: email(320),
  mobile: mobile({ max: 20 }).optional(),
});
/** A person who can see all clients of the group in the client portal. */
export const clientGroupPortalContactSchema = object({
  ...createClientGroupPortalContactInputSchema.shape,
  id: uuid(),
  createdAt: text(),
});
export type ClientGroupPortalContact = Infer<typeof clientGroupPortalContactSchema>;
export const listClientGroupPortalContactsQuerySchema = object({ groupId: uuid() });

export const clientGroupCategorySchema = object({
  id: uuid(),
  name: text(),
  /** Whether the category is built in. */
  isDefault: boolean(),
});
export const createClientGroupCategoryInputSchema = object({ name: text({ min: 1, max: 100 }) });

export const clientGroupOperations = {
  "clientGroups.list": get("/v1/client-groups", emptyOutputSchema, itemsSchema(clientGroupSchema)),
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
    itemsSchema(ungroupedClientSchema),
  ),
  "clientGroups.listUngroupedClients": get(
    "/v1/client-groups/ungrouped-clients",
    listUngroupedClientsQuerySchema,
    itemsSchema(ungroupedClientSchema),
  ),
  "clientGroups.listPortalContacts": get(
    "/v1/client-groups/portal-contacts",
    listClientGroupPortalContactsQuerySchema,
    itemsSchema(clientGroupPortalContactSchema),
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
    itemsSchema(clientGroupCategorySchema),
  ),
  "clientGroupCategories.create": post(
    "/v1/client-groups/categories",
    createClientGroupCategoryInputSchema,
    clientGroupCategorySchema,
  ),
};
