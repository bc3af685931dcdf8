import { addClient } from "@server/business/clients";
import { addLead, changeLead, closeLead, logActivity, scoreLead } from "@server/business/leads";
import { answers, deletes, type MemberRequest } from "@server/door/answers";
import { maySignIn, needOneOf, needSwitchedOn } from "@server/door/rights";
import type { Firm } from "@server/store/firm";
import { checkMadeOf } from "@server/store/madeOf";
import { Refusal } from "@server/store/refusal";
import {
  type Lead,
  type leadOperations,
  updateLeadInputSchema,
  updateLeadScoreInputSchema,
} from "@/contract/leads";
import { mobileNumberIn } from "@/contract/mobileNumber";

/** Whose lead a new one is that names nobody: of whoever adds it, if he couldn't see it or work on it otherwise. */
const holderOf = ({ firm, within, caller }: MemberRequest) =>
  within() === "all" && firm.sightOf("leads") === "all" ? undefined : caller.id;

/** What the form for a lead's conversion doesn't ask for again. */
function personOf({ whole }: Firm, { contactPersonName, email, mobile, assignedTo }: Lead) {
  const assignee = assignedTo && whole.get("staff", assignedTo);
  return {
    contactName: contactPersonName,
    email,
    mobile: mobile && (mobileNumberIn(mobile) ?? mobile),
    assignedTo: assignee && maySignIn(assignee) ? assignedTo : undefined,
  };
}

export const leads = answers<typeof leadOperations>({
  "leads.list": {
    // Who manages the firm's stages has to know which are in use.
    right: "member",
    run: (request, { stage, status, q }) => {
      needOneOf(request, "leads:view", "settings:manage");
      const found = request.firm.search("leads", q, { stage, status });
      // The search by a stage or status takes capitals and small letters for the same.
      const isMeant = (lead: Lead) => (!stage || lead.stage === stage) && (!status || lead.status === status);
      return { items: found.filter(isMeant) };
    },
  },
  "leads.get": { right: "leads:view", run: ({ firm }, { id }) => firm.need("leads", id) },
  "leads.create": {
    right: "leads:create",
    run: (request, fields) =>
      addLead(request.firm, {
        ...fields,
        mobileCountryCode: fields.mobileCountryCode || "IN",
        currency: fields.currency || "Rupees",
        assignedTo: fields.assignedTo ?? holderOf(request),
      }),
  },
  "leads.update": {
    right: "leads:edit",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.need("leads", id);
      checkMadeOf(updateLeadInputSchema, madeOf, before, changes);
      // Neither can be emptied.
      const mobileCountryCode = changes.mobileCountryCode || undefined;
      const currency = changes.currency || undefined;
      return changeLead(firm, before, { ...changes, mobileCountryCode, currency });
    },
  },
  "leads.updateScore": {
    right: "leads:edit",
    run: ({ firm }, { id, madeOf, ...parts }) => {
      const lead = firm.need("leads", id);
      checkMadeOf(updateLeadScoreInputSchema, madeOf, lead.leadScore, parts);
      return scoreLead(firm, lead, parts);
    },
  },
  "leads.delete": deletes("leads:delete", "leads"),
  "leads.logActivity": {
    right: "leads:edit",
    run: async ({ firm }, { id, kind, content }) => {
      logActivity(firm, firm.need("leads", id), kind, content);
      const { items } = await firm.entries({ entityType: "lead", entityId: id, limit: 1 });
      return { id: items[0].id };
    },
  },
  "leads.convertToClient": {
    right: "clients:create",
    run: (request, { id, ...fields }) => {
      const { firm } = request;
      needSwitchedOn(firm, "leads:edit");
      return firm.together(() => {
        const lead = firm.need("leads", id);
        if (lead.convertedClientId) {
          const name = lead.businessName || lead.contactPersonName;
          throw new Refusal("conflict", `${name} has become a client already.`);
        }
        return closeLead(firm, lead, addClient(request, { ...personOf(firm, lead), ...fields }));
      });
    },
  },
  "leads.reassignField": {
    right: "settings:manage",
    run: ({ firm }, { field, from, to }) =>
      firm.together(() => {
        const moved = firm.list("leads", { [field]: from }).filter((lead) => lead[field] === from);
        for (const lead of moved) changeLead(firm, lead, { [field]: to });
        return { reassignedCount: moved.length };
      }),
  },
});
