import { randomUUID } from "node:crypto";
import type { AgentRuleRecord, FireLogRecord } from "@server/store/tables/agents";
import { recipientLabels, ruleName } from "@/rules/agents/labels";
import type { DemoFirm } from "./demoFirm";

const AUTHOR = "Nisha Kulkarni";

type Message = Pick<AgentRuleRecord, "module" | "subject" | "body">;
type SampleRule = Message & Pick<AgentRuleRecord, "triggerEvent" | "recipientRoles" | "status">;

const RENEWAL: Message = {
  module: "license",
  subject: "{{task_name}} ends on {{due_date}}",
  body: "Dear {{recipient_name}},\n\nthe {{task_name}} of {{client_name}} ends on {{due_date}}. Please send us the last receipt, and we apply for its renewal.\n\n{{your_name}}\n{{firm_name}}",
};

const RULES: SampleRule[] = [
  {
    module: "task",
    triggerEvent: "task.completed",
    recipientRoles: ["client"],
    status: "draft",
    subject: null,
    body: null,
  },
  {
    module: "task",
    triggerEvent: "task.overdue",
    recipientRoles: ["assignee", "manager"],
    status: "paused",
    subject: "Late: {{task_name}} of {{client_name}}",
    body: "Hello {{recipient_name}},\n\n{{task_name}} of {{client_name}} was due on {{due_date}}. What keeps it?",
  },
  {
    ...RENEWAL,
    triggerEvent: "license.expiringSoon",
    recipientRoles: ["assignee", "client"],
    status: "published",
  },
];

const TEMPLATES: (Message & { name: string })[] = [
  { ...RENEWAL, name: "License renewal" },
  {
    module: "task",
    name: "Work is done",
    subject: "{{task_name}} is completed",
    body: "Dear {{recipient_name}},\n\nwe have completed {{task_name}} for {{client_name}}.\n\n{{your_name}}\n{{firm_name}}",
  },
];

const SENDING_RESULTS: Pick<FireLogRecord, "status" | "recipientCount" | "errorMessage">[] = [
  { status: "success", recipientCount: 2, errorMessage: null },
  { status: "success", recipientCount: 3, errorMessage: null },
  {
    status: "partial",
    recipientCount: 1,
    errorMessage: "The mail server of nisha@iyerqureshi.example can't be reached. Try again in a while.",
  },
  { status: "skipped", recipientCount: 0, errorMessage: "No mail was sent, because there was no recipient." },
];

export function fillAgents({
  context,
  records,
  recordsAs,
  getStaffMember,
  dayFromToday,
  timestampAt,
}: DemoFirm): void {
  for (const [index, rule] of RULES.entries()) {
    const authorRecords = recordsAs(AUTHOR, timestampAt(index - 40, "11:20"));
    const since = rule.status === "published" ? context.clock.now() : null;
    const summary = `added the agent ${ruleName(rule)}`;
    const savedById = getStaffMember(AUTHOR).id;
    const settings = { channel: "email", timing: "immediate", savedById, since } as const;
    const { id: agentRuleId } = authorRecords.add("agentRules", { ...rule, ...settings }, { summary });
    if (rule.status === "draft") continue;

    const { module, triggerEvent, recipientRoles } = rule;
    const table = module === "task" ? "tasks" : "licenses";
    for (const [resultIndex, result] of SENDING_RESULTS.entries()) {
      const firedOn = dayFromToday(-2 - resultIndex * 7);
      const overdueTask = records
        .list("tasks")
        .findLast(({ targetDate = "" }) => targetDate && targetDate < firedOn);
      const record = (table === "tasks" && overdueTask) || records.list("licenses")[resultIndex * 3 + index];
      records.write("agentFireLog", {
        ...result,
        id: randomUUID(),
        agentRuleId,
        clientId: record.clientId,
        module,
        triggerEvent,
        entityLabel: records.nameOf(table, record.id),
        channel: "email",
        ruleLabel: ruleName(rule),
        recipientLabel: recipientLabels(recipientRoles),
        createdAt: timestampAt(-2 - resultIndex * 7, "06:00"),
      });
    }
  }
  for (const template of TEMPLATES)
    recordsAs(AUTHOR, timestampAt(-40, "11:30")).add("agentMessageTemplates", template);
}
