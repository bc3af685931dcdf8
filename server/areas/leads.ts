import { answers, type MemberRequest } from "@server/answers";
import { addClient } from "@server/clients";
import type { Firm } from "@server/firm";
import { settingOf } from "@server/firms";
import { Refusal } from "@server/refusal";
import { needRight } from "@server/rights";
import { CONVERTED_STAGE, type LeadActivityKind, LOST_STATUS } from "@/contract/choices/leads";
import { SETTING_DEFAULTS } from "@/contract/choices/settings";
import type { Lead, leadOperations } from "@/contract/leads";

/** One search finds them all: a firm has thousands at most. */
const EVERY = 1_000_000;

const LOGGED: Record<LeadActivityKind, string> = {
  note: "logged a note on",
  call: "logged a call with",
  email: "logged an email to",
  whatsapp: "logged a WhatsApp message to",
};

/** Where a lead begins: the first of the firm's stages or statuses. */
function firstOf(firm: Firm, key: "lead_pipeline_stages" | "lead_statuses"): string {
  const [first = SETTING_DEFAULTS[key][0]] = settingOf(firm, key);
  return first.label;
}

/** Whose lead a new one is that names nobody: of whoever adds it, if he couldn't see it or work on it otherwise. */
const holderOf = ({ firm, within, caller }: MemberRequest) =>
  within() === "all" && firm.sightOf("leads") === "all" ? undefined : caller.id;

type Changes = Partial<Record<"stage" | "status" | "lostReason", string>>;

/** What the log says where a lead moves. Undefined for any other change. */
function moveOf(lead: Lead, { stage, status, lostReason }: Changes): string | undefined {
  const name = lead.contactPersonName;
  if (status === LOST_STATUS) return `marked the lead ${name} as lost${lostReason ? `: ${lostReason}` : ""}`;
  const place = stage ?? status;
  return place && `moved the lead ${name} to ${place}`;
}

/** Why a lead was lost counts for as long as it is. */
const reasonAfter = (lead: Lead, { status = lead.status, lostReason }: Changes) =>
  status === LOST_STATUS ? lostReason : null;

export const leads = answers<typeof leadOperations>({
  "leads.list": {
    // Who manages the firm's stages has to know which are in use.
    right: "member",
    run: (request, { stage, status, q }) => {
      needRight(request, "leads:view", "settings:manage");
      const { items } = request.firm.page("leads", { limit: EVERY, q }, { stage, status });
      const isMeant = (lead: Lead) =>
        lead.stage === (stage ?? lead.stage) && lead.status === (status ?? lead.status);
      return { items: items.filter(isMeant) };
    },
  },
  "leads.get": { right: "leads:view", run: ({ firm }, { id }) => firm.need("leads", id) },
  "leads.create": {
    right: "leads:create",
    run: (request, fields) =>
      request.firm.add("leads", {
        ...fields,
        mobileCountryCode: fields.mobileCountryCode || "IN",
        currency: fields.currency || "Rupees",
        assignedTo: fields.assignedTo ?? holderOf(request),
        stage: firstOf(request.firm, "lead_pipeline_stages"),
        status: firstOf(request.firm, "lead_statuses"),
        active: true,
        leadScore: { sourceQuality: 0, responseTime: 0, businessSize: 0, engagement: 0 },
      }),
  },
  "leads.update": {
    right: "leads:edit",
    run: ({ firm }, { id, ...changes }) => {
      const lead = firm.need("leads", id);
      return firm.edit(
        "leads",
        id,
        {
          ...changes,
          // Neither can be emptied.
          mobileCountryCode: changes.mobileCountryCode || undefined,
          currency: changes.currency || undefined,
          lostReason: reasonAfter(lead, changes),
        },
        { summary: moveOf(lead, changes) },
      );
    },
  },
  "leads.updateScore": {
    right: "leads:edit",
    run: ({ firm }, { id, ...parts }) => {
      const { leadScore, contactPersonName } = firm.need("leads", id);
      const told = { happened: "scoreUpdated", summary: `scored the lead ${contactPersonName}` };
      return firm.edit("leads", id, { leadScore: { ...leadScore, ...parts } }, told);
    },
  },
  "leads.delete": {
    right: "leads:delete",
    run: ({ firm }, { id }) => {
      firm.remove("leads", id);
      return {};
    },
  },
  "leads.logActivity": {
    right: "leads:edit",
    run: ({ firm }, { id, kind, content }) =>
      firm.together(() => {
        const summary = `${LOGGED[kind]} ${firm.need("leads", id).contactPersonName}`;
        // The lead itself changes by this alone, so that whoever else looks at it learns of the entry.
        firm.edit("leads", id, { updatedAt: "" }, { happened: kind, summary, metadata: { content } });
        const [entry] = firm.entries({ entityType: "lead", entityId: id, limit: 1 }).items;
        return { id: entry.id };
      }),
  },
  "leads.convertToClient": {
    right: "clients:create",
    run: (request, { id, ...fields }) => {
      const { firm } = request;
      return firm.together(() => {
        const lead = firm.need("leads", id);
        const name = lead.businessName || lead.contactPersonName;
        if (lead.convertedClientId) throw new Refusal("conflict", `${name} has become a client already.`);
        const client = addClient(request, fields);
        const status = lead.status === LOST_STATUS ? firstOf(firm, "lead_statuses") : lead.status;
        return firm.edit(
          "leads",
          id,
          { convertedClientId: client.id, stage: CONVERTED_STAGE, status, lostReason: null },
          {
            happened: "convertedToClient",
            summary: `converted the lead ${lead.contactPersonName} to the client ${client.businessName}`,
          },
        );
      });
    },
  },
  "leads.reassignField": {
    right: "settings:manage",
    run: ({ firm }, { field, from, to }) =>
      firm.together(() => {
        const moved = firm.list("leads", { [field]: from }).filter((lead) => lead[field] === from);
        for (const lead of moved) {
          const changes = { [field]: to };
          const lostReason = reasonAfter(lead, changes);
          firm.edit("leads", lead.id, { ...changes, lostReason }, { summary: moveOf(lead, changes) });
        }
        return { reassignedCount: moved.length };
      }),
  },
});
