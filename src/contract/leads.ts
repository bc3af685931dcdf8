import { businessAddressFields, newClientFields } from "./clients";
import { leadActivityKinds } from "./constants/leads";
import {
  boolean,
  coercedNumber,
  editableFields,
  email,
  emptyOutputSchema,
  gstin,
  type Infer,
  idSchema,
  integer,
  itemsSchema,
  madeOf,
  mobile,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

/** Options from the firm's settings. The stage "Converted" and the status "Lost" close a lead. */
const leadStageSchema = text({ min: 1, max: 100 });
const leadStatusSchema = text({ min: 1, max: 100 });

const leadFields = {
  contactPersonName: text({ min: 1, max: 200 }),
  businessName: text({ max: 300 }).optional(),
  businessEntity: text({ max: 100 }).optional(),
  /** The country's code, such as "IN", not "+91". */
  mobileCountryCode: text({ max: 5 }).default("IN"),
  mobile: mobile({ max: 20 }).optional(),
  email: email(320).optional(),
  referredBy: text({ max: 200 }).optional(),
  source: text({ max: 100 }).optional(),
  dealType: text({ max: 100 }).optional(),
  /** In rupees. */
  dealValue: coercedNumber({ min: 0, rupees: true }).optional(),
  currency: text({ max: 20 }).default("Rupees"),
  assignedTo: uuid().optional(),
  gstin: gstin().optional(),
  ...businessAddressFields,
};

const scoreOutOf100 = () => integer({ min: 0, max: 100 });
const leadScoreFields = {
  sourceQuality: scoreOutOf100(),
  responseTime: scoreOutOf100(),
  businessSize: scoreOutOf100(),
  engagement: scoreOutOf100(),
};
const leadScoreSchema = object(leadScoreFields);
export type LeadScore = Infer<typeof leadScoreSchema>;

export const leadSchema = object({
  ...leadFields,
  id: uuid(),
  stage: leadStageSchema,
  status: leadStatusSchema,
  active: boolean(),
  leadScore: leadScoreSchema,
  convertedClientId: uuid().optional(),
  lostReason: text().optional(),
  createdAt: text(),
  updatedAt: text(),
});
export type Lead = Infer<typeof leadSchema>;

export const createLeadInputSchema = object(leadFields);
export const updateLeadInputSchema = object({
  ...editableFields(leadFields),
  id: uuid(),
  stage: leadStageSchema.optional(),
  status: leadStatusSchema.optional(),
  active: boolean().optional(),
  lostReason: text({ max: 2000 }).optional(),
  madeOf: madeOf(),
});
export const updateLeadScoreInputSchema = object({
  ...editableFields(leadScoreFields),
  id: uuid(),
  madeOf: madeOf(),
});
export const listLeadsQuerySchema = object({
  stage: leadStageSchema.optional(),
  status: leadStatusSchema.optional(),
  q: text({ max: 200 }).optional(),
});

/** Moves all leads from one stage or status to another. */
export const reassignLeadFieldInputSchema = object({
  field: oneOf(["stage", "status"]),
  from: text({ min: 1, max: 100 }),
  to: text({ min: 1, max: 100 }),
});
export const reassignLeadFieldOutputSchema = object({ reassignedCount: integer({ min: 0 }) });

/** The activity is stored in the audit log. */
export const logLeadActivityInputSchema = object({
  /** The lead's id. The answer has the id of the new activity. */
  id: uuid(),
  kind: oneOf(leadActivityKinds),
  content: text({ min: 1, max: 5000 }),
});

/** `id` is the lead's id. */
export const convertLeadToClientInputSchema = object({ ...newClientFields, id: uuid() });

export const leadOperations = {
  "leads.create": post("/v1/leads", createLeadInputSchema, leadSchema),
  "leads.list": get("/v1/leads", listLeadsQuerySchema, itemsSchema(leadSchema)),
  "leads.get": get("/v1/leads/detail", idSchema, leadSchema),
  "leads.update": post("/v1/leads/update", updateLeadInputSchema, leadSchema),
  "leads.updateScore": post("/v1/leads/update-score", updateLeadScoreInputSchema, leadSchema),
  "leads.delete": post("/v1/leads/delete", idSchema, emptyOutputSchema),
  "leads.logActivity": post("/v1/leads/log", logLeadActivityInputSchema, idSchema),
  "leads.convertToClient": post("/v1/leads/convert-to-client", convertLeadToClientInputSchema, leadSchema),
  "leads.reassignField": post(
    "/v1/leads/reassign-field",
    reassignLeadFieldInputSchema,
    reassignLeadFieldOutputSchema,
  ),
};
