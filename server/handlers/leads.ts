import { defineHandlers, deleteHandler, type StaffRequest } from "@server/api/defineHandlers";
import { canSignIn, checkAnyRight, checkModuleEnabled } from "@server/api/rights";
import { addClient } from "@server/business/clients";
import { addLead, logActivity, markLeadConverted, scoreLead, updateLead } from "@server/business/leads";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import {
  type Lead,
  type leadOperations,
  updateLeadInputSchema,
  updateLeadScoreInputSchema,
} from "@/contract/leads";
import { normalizeMobileNumber } from "@/contract/mobileNumber";

/** A new lead without an assignee is assigned to the caller if they couldn't see or edit it otherwise. */
const defaultAssigneeId = ({ firm, staffInScope, caller }: StaffRequest) =>
  staffInScope() === "all" && firm.visibilityCacheKey("leads") === "all" ? undefined : caller.id;

/** The fields that a converted lead's client takes from the lead, unless the conversion form contains them. */
function clientFieldsFromLead(
  { unrestricted }: Firm,
  { contactPersonName, email, mobile, assignedTo }: Lead,
) {
  const assignee = assignedTo && unrestricted.get("staff", assignedTo);
  return {
    contactName: contactPersonName,
    email,
    // Earlier versions stored the number as it was typed.
    mobile: mobile && (normalizeMobileNumber(mobile) ?? mobile),
    assignedTo: assignee && canSignIn(assignee) ? assignedTo : undefined,
  };
}

export const leads = defineHandlers<typeof leadOperations>({
  "leads.list": {
    // Users who manage the firm's lead stages must see which stages are in use.
    right: "anyStaff",
    run: (request, { stage, status, q }) => {
      checkAnyRight(request, "leads:view", "settings:manage");
      const foundLeads = request.firm.search("leads", q, { stage, status });
      // The database compares stages and statuses without regard to case.
      const matchesFilter = (lead: Lead) =>
        (!stage || lead.stage === stage) && (!status || lead.status === status);
      return { items: foundLeads.filter(matchesFilter) };
    },
  },
  "leads.get": { right: "leads:view", run: ({ firm }, { id }) => firm.getOrThrow("leads", id) },
  "leads.create": {
    right: "leads:create",
    run: (request, fields) =>
      addLead(request.firm, {
        ...fields,
        mobileCountryCode: fields.mobileCountryCode || "IN",
        currency: fields.currency || "Rupees",
        assignedTo: fields.assignedTo ?? defaultAssigneeId(request),
      }),
  },
  "leads.update": {
    right: "leads:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.getOrThrow("leads", id);
      checkEditConflict(updateLeadInputSchema, madeOf, before, changes);
      // An empty country code or currency leaves the stored one unchanged.
      const mobileCountryCode = changes.mobileCountryCode || undefined;
      const currency = changes.currency || undefined;
      return updateLead(firm, before, { ...changes, mobileCountryCode, currency });
    },
  },
  "leads.updateScore": {
    right: "leads:edit",
    run: ({ firm }, { id, madeOf, ...scores }) => {
      const lead = firm.getOrThrow("leads", id);
      checkEditConflict(updateLeadScoreInputSchema, madeOf, lead.leadScore, scores);
      return scoreLead(firm, lead, scores);
    },
  },
  "leads.delete": deleteHandler("leads:delete", "leads"),
  "leads.logActivity": {
    right: "leads:edit",
    run: async ({ firm }, { id, kind, content }) => {
      logActivity(firm, firm.getOrThrow("leads", id), kind, content);
      const { items } = await firm.readLog({ entityType: "lead", entityId: id, limit: 1 });
      return { id: items[0].id };
    },
  },
  "leads.convertToClient": {
    right: "clients:create",
    run: (request, { id, ...fields }) => {
      const { firm } = request;
      checkModuleEnabled(firm, "leads:edit");
      return firm.runInTransaction(() => {
        const lead = firm.getOrThrow("leads", id);
        if (lead.convertedClientId) {
          const name = lead.businessName || lead.contactPersonName;
          throw new Refusal("conflict", `${name} was already converted to a client.`);
        }
        return markLeadConverted(
          firm,
          lead,
          addClient(request, { ...clientFieldsFromLead(firm, lead), ...fields }),
        );
      });
    },
  },
  "leads.reassignField": {
    right: "settings:manage",
    run: ({ firm }, { field, from, to }) =>
      firm.runInTransaction(() => {
        const reassignedLeads = firm.list("leads", { [field]: from }).filter((lead) => lead[field] === from);
        for (const lead of reassignedLeads) updateLead(firm, lead, { [field]: to });
        return { reassignedCount: reassignedLeads.length };
      }),
  },
});
