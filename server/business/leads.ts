import type { Firm } from "@server/store/firm";
import { getSetting } from "@server/store/settings";
import type { NewRecord, NullableOptionals } from "@server/store/tables";
import type { Client } from "@/contract/clients";
import { CONVERTED_STAGE, type LeadActivityKind, LOST_STATUS } from "@/contract/constants/leads";
import { SETTING_DEFAULTS } from "@/contract/constants/settings";
import type { Lead } from "@/contract/leads";
import { checkStillInFirm } from "./staff";

/** New leads start with the firm's first stage and first status. */
function firstStageOrStatus(firm: Firm, key: "lead_pipeline_stages" | "lead_statuses"): string {
  const [first = SETTING_DEFAULTS[key][0]] = getSetting(firm, key);
  return first.label;
}

const INITIAL_SCORE = { sourceQuality: 0, responseTime: 0, businessSize: 0, engagement: 0 };

export const addLead = (
  firm: Firm,
  fields: Omit<NewRecord<"leads">, "stage" | "status" | "active" | "leadScore">,
): Lead => {
  checkStillInFirm(firm, fields.assignedTo);
  return firm.add("leads", {
    ...fields,
    stage: firstStageOrStatus(firm, "lead_pipeline_stages"),
    status: firstStageOrStatus(firm, "lead_statuses"),
    active: true,
    leadScore: INITIAL_SCORE,
  });
};

type LeadChanges = Partial<NullableOptionals<Lead>>;

/** The log sentence for a lead that gets another stage or status. Undefined for other changes. */
function leadMoveSummary(
  { contactPersonName }: Lead,
  { stage, status, lostReason }: LeadChanges,
): string | undefined {
  if (status === LOST_STATUS) {
    return `marked the lead ${contactPersonName} as lost${lostReason ? `: ${lostReason}` : ""}`;
  }
  const stageOrStatus = stage ?? status;
  return stageOrStatus && `moved the lead ${contactPersonName} to ${stageOrStatus}`;
}

/** Clears `lostReason` once a lead is no longer lost. */
export function updateLead(firm: Firm, lead: Lead, changes: LeadChanges): Lead {
  checkStillInFirm(firm, changes.assignedTo, lead.assignedTo);
  const isLost = (changes.status ?? lead.status) === LOST_STATUS;
  const lostReason = isLost ? changes.lostReason : null;
  return firm.edit("leads", lead.id, { ...changes, lostReason }, { summary: leadMoveSummary(lead, changes) });
}

export const scoreLead = (firm: Firm, lead: Lead, parts: Partial<Lead["leadScore"]>): Lead =>
  firm.edit(
    "leads",
    lead.id,
    { leadScore: { ...lead.leadScore, ...parts } },
    { happened: "scoreUpdated", summary: `scored the lead ${lead.contactPersonName}` },
  );

const ACTIVITY_PHRASES: Record<LeadActivityKind, string> = {
  note: "logged a note on",
  call: "logged a call with",
  email: "logged an email to",
  whatsapp: "logged a WhatsApp message to",
};

/** Only `updatedAt` of the lead changes, which makes other users' windows load the new log entry. */
export const logActivity = (firm: Firm, lead: Lead, kind: LeadActivityKind, content: string): Lead =>
  firm.edit(
    "leads",
    lead.id,
    { updatedAt: "" },
    { happened: kind, summary: `${ACTIVITY_PHRASES[kind]} ${lead.contactPersonName}`, metadata: { content } },
  );

/** A lead that was marked as lost gets the firm's first status again. */
export const markLeadConverted = (firm: Firm, lead: Lead, client: Client): Lead =>
  firm.edit(
    "leads",
    lead.id,
    {
      convertedClientId: client.id,
      stage: CONVERTED_STAGE,
      status: lead.status === LOST_STATUS ? firstStageOrStatus(firm, "lead_statuses") : lead.status,
      lostReason: null,
    },
    {
      happened: "convertedToClient",
      summary: `converted the lead ${lead.contactPersonName} to the client ${client.businessName}`,
    },
  );
