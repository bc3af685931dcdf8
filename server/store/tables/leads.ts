import { leadSchema } from "@/contract/leads";
import { table } from "./table";

export const leadTables = {
  leads: table(leadSchema, {
    refers: { assignedTo: "staff", convertedClientId: "clients" },
    // Without his client a lead can be converted anew.
    unlinks: ["convertedClientId"],
    sight: {
      right: "leads:view",
      setting: "leadsAccessRestriction",
      // A stage that only somebody else's leads are in would look free to be deleted.
      overseenWith: "settings:manage",
      people: ["assignedTo"],
    },
    noun: "lead",
    name: "contactPersonName",
    find: ["assignedTo", "convertedClientId", "stage", "status"],
    search: ["contactPersonName", "businessName", "email", "mobile", "gstin", "city"],
    order: "-createdAt",
    resource: "leads",
  }),
};
