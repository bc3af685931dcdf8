import { clientAssigneeRoles } from "./choices/clientAssignees";
import { emptyOutputSchema, idSchema, itemsOf, object, oneOf, type Read, text, uuid } from "./fields";
import { get, post } from "./operation";

const clientAssigneeRoleSchema = oneOf(clientAssigneeRoles);

/** A member of staff who is assigned to a client; `id` is the assignment's. */
export const clientAssigneeSchema = object({
  id: uuid(),
  clientId: uuid(),
  userId: uuid(),
  /** As what the member is assigned. */
  role: clientAssigneeRoleSchema,
  firstName: text(),
  lastName: text(),
  designation: text().nullable(),
  department: text().nullable(),
  /** The member's role in the firm. */
  teamRole: text(),
});
export type ClientAssignee = Read<typeof clientAssigneeSchema>;

export const listClientAssigneesQuerySchema = object({ clientId: uuid() });
export const addClientAssigneeInputSchema = object({
  clientId: uuid(),
  userId: uuid(),
  role: clientAssigneeRoleSchema,
});

/** A client as seen from the member of staff; `id` is the assignment's. */
export const userClientAssignmentSchema = object({
  id: uuid(),
  clientId: uuid(),
  businessName: text(),
  clientCode: text(),
  /** The client's status. */
  status: text(),
  role: clientAssigneeRoleSchema,
});
export type UserClientAssignment = Read<typeof userClientAssignmentSchema>;
export const listUserClientAssignmentsQuerySchema = object({ userId: uuid() });

export const clientAssigneeOperations = {
  "clientAssignees.list": get(
    "/v1/client-assignees",
    listClientAssigneesQuerySchema,
    itemsOf(clientAssigneeSchema),
  ),
  "clientAssignees.add": post("/v1/client-assignees", addClientAssigneeInputSchema, clientAssigneeSchema),
  "clientAssignees.remove": post("/v1/client-assignees/remove", idSchema, emptyOutputSchema),
  "clientAssignees.listByUser": get(
    "/v1/client-assignees/by-user",
    listUserClientAssignmentsQuerySchema,
    itemsOf(userClientAssignmentSchema),
  ),
};
