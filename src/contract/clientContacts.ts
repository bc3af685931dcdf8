import {
  boolean,
  editableFields,
  email,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  madeOf,
  mobile,
  object,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** Dates are "YYYY-MM-DD", but only their length is checked. */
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
  /** Also used to sign in to the client portal. */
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

/** Returns false if a contact has portal access, but no e-mail address. */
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
export type ClientContact = Infer<typeof clientContactSchema>;

export const createClientContactInputSchema = object({ ...clientContactFields, clientId: uuid() }).refine(
  requiresEmailForPortalAccess,
  PORTAL_ACCESS_REFINE_OPTS,
);
/** A contact can't be moved to another client. */
export const updateClientContactInputSchema = object({
  ...editableFields(clientContactFields),
  id: uuid(),
  madeOf: madeOf(),
});
export const listClientContactsQuerySchema = object({ clientId: uuid() });

/** Searches the contacts of all clients, so that a director of several companies has to be entered only once. */
export const searchClientContactsQuerySchema = object({ q: text({ min: 1, max: 200 }) });
export const clientContactSearchResultSchema = object({ ...clientContactSchema.shape, clientName: text() });
export type ClientContactSearchResult = Infer<typeof clientContactSearchResultSchema>;

export const clientContactOperations = {
  "clientContacts.list": get(
    "/v1/client-contacts",
    listClientContactsQuerySchema,
    itemsSchema(clientContactSchema),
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
    itemsSchema(clientContactSearchResultSchema),
  ),
};
