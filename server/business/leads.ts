import type { Firm } from "@server/store/firm";
import { settingOf } from "@server/store/settings";
import type { Loose, New } from "@server/store/tables";
import { CONVERTED_STAGE, type LeadActivityKind, LOST_STATUS } from "@/contract/choices/leads";
import { SETTING_DEFAULTS } from "@/contract/choices/settings";
import type { Client } from "@/contract/clients";
import type { Lead } from "@/contract/leads";
import { needHere } from "./staff";

/** Where a lead begins: the first of the firm's stages or statuses. */
function firstOf(firm: Firm, key: "lead_pipeline_stages" | "lead_statuses"): string {
  const [first = SETTING_DEFAULTS[key][0]] = settingOf(firm, key);
  return first.label;
}

const UNSCORED = { sourceQuality: 0, responseTime: 0, businessSize: 0, engagement: 0 };

export const addLead = (
  firm: Firm,
  fields: Omit<New<"leads">, "stage" | "status" | "active" | "leadScore">,
): Lead => {
  needHere(firm, fields.assignedTo);
  return firm.add("leads", {
    ...fields,
    stage: firstOf(firm, "lead_pipeline_stages"),
    status: firstOf(firm, "lead_statuses"),
    active: true,
    leadScore: UNSCORED,
  });
};

type Changes = Partial<Loose<Lead>>;

/** What the log says where a lead moves on or is lost. Undefined for any other change. */
function moveIn({ contactPersonName }: Lead, { stage, status, lostReason }: Changes): string | undefined {
  if (status === LOST_STATUS) {
    return `marked the lead ${contactPersonName} as lost${lostReason ? `: ${lostReason}` : ""}`;
  }
  const place = stage ?? status;
  return place && `moved the lead ${contactPersonName} to ${place}`;
}

/** Why a lead was lost is kept for as long as it is. */
export function changeLead(firm: Firm, lead: Lead, changes: Changes): Lead {
  needHere(firm, changes.assignedTo, lead.assignedTo);
  const isLost = (changes.status ?? lead.status) === LOST_STATUS;
  const lostReason = isLost ? changes.lostReason : null;
  return firm.edit("leads", lead.id, { ...changes, lostReason }, { summary: moveIn(lead, changes) });
}

export const scoreLead = (firm: Firm, lead: Lead, parts: Partial<Lead["leadScore"]>): Lead =>
  firm.edit(
    "leads",
    lead.id,
    { leadScore: { ...lead.leadScore, ...parts } },
    { happened: "scoreUpdated", summary: `scored the lead ${lead.contactPersonName}` },
  );

const LOGGED: Record<LeadActivityKind, string> = {
  note: "logged a note on",
  call: "logged a call with",
  email: "logged an email to",
  whatsapp: "logged a WhatsApp message to",
};

/** The lead itself changes by its time alone, so that whoever else looks at it learns of the entry. */
export const logActivity = (firm: Firm, lead: Lead, kind: LeadActivityKind, content: string): Lead =>
  firm.edit(
    "leads",
    lead.id,
    { updatedAt: "" },
    { happened: kind, summary: `${LOGGED[kind]} ${lead.contactPersonName}`, metadata: { content } },
  );

/** A lead that had been given up comes back with its success. */
export const closeLead = (firm: Firm, lead: Lead, client: Client): Lead =>
  firm.edit(
    "leads",
    lead.id,
    {
      convertedClientId: client.id,
      stage: CONVERTED_STAGE,
      status: lead.status === LOST_STATUS ? firstOf(firm, "lead_statuses") : lead.status,
      lostReason: null,
    },
    {
      happened: "convertedToClient",
      summary: `made the lead ${lead.contactPersonName} the client ${client.businessName}`,
    },
  );
