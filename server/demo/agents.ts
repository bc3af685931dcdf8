import { randomUUID } from "node:crypto";
import type { AgentRuleRecord, FireLogRecord } from "@server/store/tables/agents";
import { recipientLabels, ruleName } from "@/rules/agents/labels";
import type { Demo } from "./demoFirm";

const WRITER = "Nisha Kulkarni";

type Message = Pick<AgentRuleRecord, "module" | "subject" | "body">;
type Rule = Message & Pick<AgentRuleRecord, "triggerEvent" | "recipientRoles" | "status">;

const RENEWAL: Message = {
  module: "license",
  subject: "{{task_name}} ends on {{due_date}}",
  body: "Dear {{recipient_name}},\n\nthe {{task_name}} of {{client_name}} ends on {{due_date}}. Please send us the last receipt, and we apply for its renewal.\n\n{{your_name}}\n{{firm_name}}",
};

const RULES: Rule[] = [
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

const OUTCOMES: Pick<FireLogRecord, "status" | "recipientCount" | "errorMessage">[] = [
  { status: "success", recipientCount: 2, errorMessage: null },
  { status: "success", recipientCount: 3, errorMessage: null },
  {
    status: "partial",
    recipientCount: 1,
    errorMessage: "The mail server of nisha@iyerqureshi.example can't be reached. Try again in a while.",
  },
  { status: "skipped", recipientCount: 0, errorMessage: "There is nobody to write to." },
];

export function fillAgents({ context, records, as, member, day, at }: Demo): void {
  for (const [index, rule] of RULES.entries()) {
    const writer = as(WRITER, at(index - 40, "11:20"));
    const since = rule.status === "published" ? context.clock.now() : null;
    const summary = `added the agent ${ruleName(rule)}`;
    const savedById = member(WRITER).id;
    const told = { channel: "email", timing: "immediate", savedById, since } as const;
    const { id: agentRuleId } = writer.add("agentRules", { ...rule, ...told }, { summary });
    if (rule.status === "draft") continue;

    const { module, triggerEvent, recipientRoles } = rule;
    const table = module === "task" ? "tasks" : "licenses";
    for (const [place, outcome] of OUTCOMES.entries()) {
      const firedOn = day(-2 - place * 7);
      const due = records.list("tasks").findLast(({ targetDate = "" }) => targetDate && targetDate < firedOn);
      const subject = (table === "tasks" && due) || records.list("licenses")[place * 3 + index];
      records.write("agentFireLog", {
        ...outcome,
        id: randomUUID(),
        agentRuleId,
        clientId: subject.clientId,
        module,
        triggerEvent,
        entityLabel: records.nameOf(table, subject.id),
        channel: "email",
        ruleLabel: ruleName(rule),
        recipientLabel: recipientLabels(recipientRoles),
        createdAt: at(-2 - place * 7, "06:00"),
      });
    }
  }
  for (const template of TEMPLATES) as(WRITER, at(-40, "11:30")).add("agentMessageTemplates", template);
}
