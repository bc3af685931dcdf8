import type { AgentMessageToken } from "@/contract/constants/agents";
import { fillPlaceholders } from "@/rules/agents/fillPlaceholders";

const SAMPLE_VALUES: Partial<Record<AgentMessageToken, string>> = {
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

/** Replaces the variables in a message by sample values. Variables without a sample value stay in the text. */
export function renderAgentPreview(text: string, recipientName = "Meera Pillai"): string {
  const sampleValues = new Map(Object.entries({ ...SAMPLE_VALUES, recipient_name: recipientName }));
  return fillPlaceholders(text, (token) => sampleValues.get(token));
}
