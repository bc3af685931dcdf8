import { leadSchema } from "@/contract/leads";
import { table } from "./table";

export const leadTables = {
  leads: table(leadSchema, {
    references: { assignedTo: "staff", convertedClientId: "clients" },
    // If the client is deleted, the lead can be converted again.
    clearedReferences: ["convertedClientId"],
    visibility: {
      right: "leads:view",
      setting: "leadsAccessRestriction",
      // A user who manages the lead stages must see all leads. Otherwise, a stage could look unused and be deleted.
      seeAllRight: "settings:manage",
      staffFields: ["assignedTo"],
    },
    noun: "lead",
    name: "contactPersonName",
    indexes: ["assignedTo", "convertedClientId", "stage", "status"],
    search: ["contactPersonName", "businessName", "email", "mobile", "gstin", "city"],
    order: "-createdAt",
    resource: "leads",
  }),
};
