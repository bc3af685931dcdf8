import {
  boolean,
  editable,
  email,
  emptyOutputSchema,
  idSchema,
  itemsOf,
  madeOf,
  mobile,
  object,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** Dates are written "YYYY-MM-DD"; only their length is checked. */
const clientContactFields = {
  firstName: text({ min: 1, max: 200 }),
  middleName: text({ max: 200 }).optional(),
  lastName: text({ max: 200 }).optional(),
  designation: text({ max: 200 }).optional(),
  /** Director identification number. */
  din: text({ max: 50 }).optional(),
  dinStatus: text({ max: 100 }).optional(),
  dinAppointmentDate: text({ max: 10 }).optional(),
  isPrimary: boolean().default(false),
  /** Also the address that the contact signs in to the client portal with. */
  email: email().optional(),
  mobile: mobile({ max: 20 }).optional(),
  dateOfBirth: text({ max: 10 }).optional(),
  pan: text({ max: 20 }).optional(),
  aadharNumber: text({ max: 20 }).optional(),
  passportNumber: text({ max: 30 }).optional(),
  passportExpiryDate: text({ max: 10 }).optional(),
  fatherName: text({ max: 200 }).optional(),
  addressLine1: text({ max: 200 }).optional(),
  addressLine2: text({ max: 200 }).optional(),
  city: text({ max: 100 }).optional(),
  state: text({ max: 100 }).optional(),
  pincode: text({ max: 20 }).optional(),
  hasPortalAccess: boolean().default(false),
};

export const requiresEmailForPortalAccess = (contact: { hasPortalAccess: boolean; email?: string }) =>
  !contact.hasPortalAccess || Boolean(contact.email);
export const PORTAL_ACCESS_NEEDS_EMAIL = "An email is required to grant client-portal access.";
const PORTAL_ACCESS_REFINE_OPTS = {
  message: PORTAL_ACCESS_NEEDS_EMAIL,
  path: ["email"],
};

export const clientContactSchema = object({
  ...clientContactFields,
  id: uuid(),
  clientId: uuid(),
  createdAt: text(),
  updatedAt: text(),
});
export type ClientContact = Read<typeof clientContactSchema>;

export const createClientContactInputSchema = object({ ...clientContactFields, clientId: uuid() }).refine(
  requiresEmailForPortalAccess,
  PORTAL_ACCESS_REFINE_OPTS,
);
/** A contact stays with its client. */
export const updateClientContactInputSchema = object({
  ...editable(clientContactFields),
  id: uuid(),
  madeOf: madeOf(),
});
export const listClientContactsQuerySchema = object({ clientId: uuid() });

/** The search goes over all clients: a director of several companies is typed in once. */
export const searchClientContactsQuerySchema = object({ q: text({ min: 1, max: 200 }) });
export const clientContactSearchResultSchema = object({ ...clientContactSchema.shape, clientName: text() });
export type ClientContactSearchResult = Read<typeof clientContactSearchResultSchema>;

export const clientContactOperations = {
  "clientContacts.list": get(
    "/v1/client-contacts",
    listClientContactsQuerySchema,
    itemsOf(clientContactSchema),
  ),
  "clientContacts.create": post("/v1/client-contacts", createClientContactInputSchema, clientContactSchema),
  "clientContacts.update": post(
    "/v1/client-contacts/update",
    updateClientContactInputSchema,
    clientContactSchema,
  ),
  "clientContacts.delete": post("/v1/client-contacts/delete", idSchema, emptyOutputSchema),
  "clientContacts.search": get(
    "/v1/client-contacts/search",
    searchClientContactsQuerySchema,
    itemsOf(clientContactSearchResultSchema),
  ),
};
