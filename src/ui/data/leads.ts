import { useMutation, useQuery } from "@tanstack/react-query";
import type { Lead } from "@/contract/leads";
import { callApi } from "./engine/callApi";
import { refreshKeys } from "./engine/refresh";
import { useById } from "./engine/useById";
import { byId, useChange, useSendForm } from "./engine/useChange";
import { wholeList } from "./engine/wholeList";
import { useSetting } from "./settings";

/** By what people know a lead: the business, or the person while there is none. */
export const leadName = ({ businessName, contactPersonName }: Lead): string =>
  businessName || contactPersonName;

const leadsQuery = wholeList(["leads", "list"], (held) => callApi("leads.list", {}, held));

/** Every lead that the user may see, the newest first. */
export const useLeads = () => useQuery(leadsQuery);
export const useLead = (leadId: string) =>
  useById(["leads", "detail"], (id) => callApi("leads.get", { id }), leadId, leadsQuery);

export const useCreateLead = () => useChange("leads.create");
export const useUpdateLead = () => useChange("leads.update");
export const useUpdateLeadScore = () => useChange("leads.updateScore");
export const useDeleteLead = () => useChange("leads.delete", byId, { isAwaited: false });
/** Whether a lead stands at this stage, or has this status. */
export const hasLeads = async (field: "stage" | "status", value: string): Promise<boolean> =>
  (await callApi("leads.list", { [field]: value })).items.length > 0;
export const useReassignLeads = () => useChange("leads.reassignField");
export const useConvertLeadToClient = () => useChange("leads.convertToClient");

/** Shows in the lead's history alone. */
export function useLogLeadActivity() {
  const log = useSendForm("leads.logActivity");
  return useMutation({
    mutationFn: log,
    onSuccess: (_entry, { id }) => refreshKeys(["auditLog", "lead", id]),
  });
}

/** How the firm has arranged its pipeline. */
export const useLeadSettings = () => ({
  pipelineStages: useSetting("lead_pipeline_stages"),
  statuses: useSetting("lead_statuses"),
  sources: useSetting("lead_sources"),
  dealTypes: useSetting("lead_deal_types"),
  lostReasons: useSetting("lead_lost_reasons"),
  scoreLabels: useSetting("lead_score_labels"),
});
