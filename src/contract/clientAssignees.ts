import { clientAssigneeRoles } from "./constants/clientAssignees";
import { emptyOutputSchema, type Infer, idSchema, itemsSchema, object, oneOf, text, uuid } from "./fields";
import { get, post } from "./operation";

const clientAssigneeRoleSchema = oneOf(clientAssigneeRoles);

/** A staff member who is assigned to a client. `id` identifies the assignment. */
export const clientAssigneeSchema = object({
  id: uuid(),
  clientId: uuid(),
  userId: uuid(),
  /** The staff member's role for this client. */
  role: clientAssigneeRoleSchema,
  firstName: text(),
  lastName: text(),
  designation: text().nullable(),
  department: text().nullable(),
  /** The staff member's role in the firm. */
  teamRole: text(),
});
export type ClientAssignee = Infer<typeof clientAssigneeSchema>;

export const listClientAssigneesQuerySchema = object({ clientId: uuid() });
export const addClientAssigneeInputSchema = object({
  clientId: uuid(),
  userId: uuid(),
  role: clientAssigneeRoleSchema,
});

/** A client to whom a staff member is assigned. `id` identifies the assignment. */
export const userClientAssignmentSchema = object({
  id: uuid(),
  clientId: uuid(),
  businessName: text(),
  clientCode: text(),
  /** The client's status. */
  status: text(),
  role: clientAssigneeRoleSchema,
});
export type UserClientAssignment = Infer<typeof userClientAssignmentSchema>;
export const listUserClientAssignmentsQuerySchema = object({ userId: uuid() });

export const clientAssigneeOperations = {
  "clientAssignees.list": get(
    "/v1/client-assignees",
    listClientAssigneesQuerySchema,
    itemsSchema(clientAssigneeSchema),
  ),
  "clientAssignees.add": post("/v1/client-assignees", addClientAssigneeInputSchema, clientAssigneeSchema),
  "clientAssignees.remove": post("/v1/client-assignees/remove", idSchema, emptyOutputSchema),
  "clientAssignees.listByUser": get(
    "/v1/client-assignees/by-user",
    listUserClientAssignmentsQuerySchema,
    itemsSchema(userClientAssignmentSchema),
  ),
};
