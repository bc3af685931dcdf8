import type { AgentMessageToken } from "@/contract/constants/agents";
import { fillPlaceholders } from "@/rules/agents/fillPlaceholders";

const SAMPLES: Partial<Record<AgentMessageToken, string>> = {
  task_id: "#TSK-A1B2C",
  task_name: "GSTR-3B Filing — Q2",
  task_title: "GSTR-3B Filing — Q2",
  assignee_name: "Meera Pillai",
  created_by: "Meera Pillai",
  client_name: "Lotus Crest Traders LLP",
  service_name: "GST Filing",
  status: "Completed",
  task_status: "Completed",
  due_date: "30 Sep 2026",
  task_due_date: "30 Sep 2026",
  start_date: "01 Sep 2026",
  task_start_date: "01 Sep 2026",
  reviewer: "Farhan Qureshi",
  reviewer_name: "Farhan Qureshi",
  your_name: "You",
  firm_name: "Your Firm",
  your_firm_name: "Your Firm",
};

/** A message as it may arrive. What has no sample stays as it was typed. */
export function renderAgentPreview(text: string, recipientName = "Meera Pillai"): string {
  const samples = new Map(Object.entries({ ...SAMPLES, recipient_name: recipientName }));
  return fillPlaceholders(text, (token) => samples.get(token));
}
