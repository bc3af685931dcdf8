import { createClock } from "@server/store/clock";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { AGENT_MESSAGE_VARIABLES } from "@/contract/constants/agents";
import { fillPlaceholders } from "@/rules/agents/fillPlaceholders";
import { createPlaceholderResolver } from "./placeholders";
import { findWatchedRecord } from "./watchedRecords";

const server = await startTestServer();

test("placeholders show a task's values as the screens do, and unknown ones become empty", async () => {
  const { call, user, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const { id: clientId } = await client("Silk House", { contactName: "Meera Pillai" });
  const service = { name: "GSTR-3B", category: "GST", frequency: "Quarterly" } as const;
  const { id: serviceId } = await call("services.create", service);
  const taskInput = {
    clientId,
    serviceId,
    periodKey: "2026-Q3",
    startDate: "2027-01-04",
    assigneeIds: [user.id],
  };
  const task = await call("tasks.generateForPeriod", taskInput);
  await call("tasks.updateBilling", { id: task.id, filingStatus: "Filed", filingNo: "AA27" });
  const expense = { taskId: task.id, transactionType: "Non-Billable", paymentType: "UPI" } as const;
  for (const [particulars, amount] of [
    ["Stamp", 1200],
    ["Courier", 150.5],
  ] as const) {
    const details = { particulars, amount, expenseDate: "2027-01-05", incurredBy: "Firm" } as const;
    await call("taskExpenses.create", { ...expense, ...details });
  }
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: createClock(Date.now).now });
  const pendingMail = {
    id: "",
    agentRuleId: "",
    triggerEvent: "task.created",
    at: "",
    recordId: task.id,
    actorId: null,
    told: [],
  };
  const record = findWatchedRecord(firm, { module: "task" }, pendingMail, "2027-01-05")!;
  const resolvePlaceholder = createPlaceholderResolver(firm, {
    firmName: "Rao & Co.",
    savedById: user.id,
    record,
    pendingMail,
  });
  const fillText = (text: string) =>
    fillPlaceholders(text, (token) => resolvePlaceholder(token, "{{task_name}}"));

  expect(fillText("{{recipient_name}}|{{client_name}}|{{primary_contact_name}}|{{created_by}}")).toBe(
    "{{task_name}}|Silk House|Meera Pillai|Asha Rao",
  );
  expect(fillText("{{compliance_period}}|{{start_date}}|{{filed_date}}|{{filing_reference_no}}")).toBe(
    "Q3 FY26-27 (Oct-Dec)|04 Jan 2027|05 Jan 2027|AA27",
  );
  expect(fillText("{{particulars}}|{{total_expense}}|{{paid_by}}|{{expense_date}}")).toBe(
    "Courier, Stamp|₹1,350.5|Firm|05 Jan 2027",
  );
  expect(fillText("{{priority}}{{nobody_knows}}{{constructor}}|{{ task_name }}")).toBe("|{{ task_name }}");
  const allPlaceholders = AGENT_MESSAGE_VARIABLES.map(({ token }) => `{{${token}}}`).join(" ");
  expect(fillText(allPlaceholders.replace("{{recipient_name}}", ""))).not.toMatch(/\{|undefined|null|NaN/);
});
