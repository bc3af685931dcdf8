import { useMutation, useQuery } from "@tanstack/react-query";
import type { Lead } from "@/contract/leads";
import { callApi } from "./api/callApi";
import { fullListQuery } from "./api/fullListQuery";
import { refreshByKey } from "./api/refresh";
import { sendId, useApiMutation, useSendForm } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";
import { useSetting } from "./settings";

/** The business name, or the contact person's name if there is none. */
export const leadName = ({ businessName, contactPersonName }: Lead): string =>
  businessName || contactPersonName;

const leadsQuery = fullListQuery(["leads", "list"], (options) => callApi("leads.list", {}, options));

/** All leads that the user may see, newest first. */
export const useLeads = () => useQuery(leadsQuery);
export const useLead = (leadId: string) =>
  useQueryById(["leads", "detail"], (id) => callApi("leads.get", { id }), leadId, leadsQuery);

export const useCreateLead = () => useApiMutation("leads.create");
export const useUpdateLead = () => useApiMutation("leads.update");
export const useUpdateLeadScore = () => useApiMutation("leads.updateScore");
export const useDeleteLead = () => useApiMutation("leads.delete", sendId, { waitsForRefresh: false });
/** Whether any lead has this stage or status. */
export const hasLeads = async (field: "stage" | "status", value: string): Promise<boolean> =>
  (await callApi("leads.list", { [field]: value })).items.length > 0;
export const useReassignLeads = () => useApiMutation("leads.reassignField");
export const useConvertLeadToClient = () => useApiMutation("leads.convertToClient");

/** Only refreshes the lead's history, since no other screen shows the activity. */
export function useLogLeadActivity() {
  const log = useSendForm("leads.logActivity");
  return useMutation({
    mutationFn: log,
    onSuccess: (_entry, { id }) => refreshByKey(["auditLog", "lead", id]),
  });
}

export const useLeadSettings = () => ({
  pipelineStages: useSetting("lead_pipeline_stages"),
  statuses: useSetting("lead_statuses"),
  sources: useSetting("lead_sources"),
  dealTypes: useSetting("lead_deal_types"),
  lostReasons: useSetting("lead_lost_reasons"),
  scoreLabels: useSetting("lead_score_labels"),
});
