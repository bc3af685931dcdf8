import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { limitFirmToRight } from "@server/api/recordAccess";
import { getGrantedScope } from "@server/api/rights";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { TableName } from "@server/store/tables";
import type { AgentRuleRecord } from "@server/store/tables/agents";
import { type AgentRule, type agentRuleOperations, updateAgentRuleInputSchema } from "@/contract/agentRules";
import type { AgentModule } from "@/contract/constants/agents";
import type { Right } from "@/contract/constants/permissions";
import { ruleName } from "@/rules/agents/labels";

const describe = (firm: Firm, { savedById, since, ...rule }: AgentRuleRecord): AgentRule => ({
  // Unrestricted, so that mails about clients that are hidden from the caller count too.
  lastTriggeredAt: firm.unrestricted.find("agentFireLog", { agentRuleId: rule.id })?.createdAt ?? null,
  ...rule,
});

/** For each module, the right and the table that decide whether a user may see everything that its agents watch. */
const MODULE_ACCESS = {
  task: { right: "task:view", table: "tasks", allRecords: "all tasks" },
  dsc: { right: "dsc:view", table: "clients", allRecords: "the DSCs of all clients" },
  license: { right: "license:view", table: "clients", allRecords: "the licenses of all clients" },
} as const satisfies Record<AgentModule, { right: Right; table: TableName; allRecords: string }>;

/**
 * Explains why the caller can't change a module's agents. An agent could send them mails about records that they may
 * not see. Returns undefined if the caller may see all records.
 */
function findReadOnlyReason(request: StaffRequest, module: AgentModule): string | undefined {
  const { right, table, allRecords } = MODULE_ACCESS[module];
  const canSeeAll =
    getGrantedScope(request.rights, right) &&
    limitFirmToRight(request, right).staffWithVisibleRecords(table) === "all";
  if (canSeeAll) return undefined;
  return `Agents use the records of the whole firm. Only users who can see ${allRecords} can add or change these agents, or switch them on.`;
}

function checkCanEditAgents(request: StaffRequest, ...modules: AgentModule[]): void {
  for (const module of modules) {
    const reason = findReadOnlyReason(request, module);
    if (reason) throw new Refusal("forbidden", reason);
  }
}

export const agentRules = defineHandlers<typeof agentRuleOperations>({
  "agentRules.list": {
    right: "agents:view",
    run: (request, { module }) => {
      const { firm } = request;
      const items = firm.list("agentRules", { module }).map((rule) => describe(firm, rule));
      return { items, whyReadOnly: module && findReadOnlyReason(request, module) };
    },
  },
  "agentRules.create": {
    right: "agents:create",
    run: (request, input) => {
      const { firm, caller } = request;
      checkCanEditAgents(request, input.module);
      const rule = { subject: null, body: null, ...input, status: "draft" as const, since: null };
      const summary = `added the agent ${ruleName(input)}`;
      return describe(firm, firm.add("agentRules", { ...rule, savedById: caller.id }, { summary }));
    },
  },
  "agentRules.update": {
    right: "agents:edit",
    run: (request, { id, madeOf, ...changes }) => {
      const { firm, caller, clock } = request;
      const before = firm.getOrThrow("agentRules", id);
      checkEditConflict(updateAgentRuleInputSchema, madeOf, before);
      checkCanEditAgents(request, before.module, changes.module ?? before.module);
      const { triggerEvent = before.triggerEvent } = changes;
      // With the old `since`, an agent that now watches for another event would also report earlier events.
      const since = before.since && triggerEvent !== before.triggerEvent ? clock.now() : before.since;
      const summary = `changed the agent ${ruleName({ ...before, ...changes, triggerEvent })}`;
      const rule = firm.edit("agentRules", id, { ...changes, since, savedById: caller.id }, { summary });
      return describe(firm, rule);
    },
  },
  "agentRules.setStatus": {
    right: "agents:edit",
    run: (request, { id, status }) => {
      const { firm, caller, clock } = request;
      const before = firm.getOrThrow("agentRules", id);
      const isPublished = status === "published";
      if (isPublished) checkCanEditAgents(request, before.module);
      const since = isPublished ? (before.since ?? clock.now()) : null;
      const savedById = isPublished ? caller.id : before.savedById;
      const summary = `switched ${isPublished ? "on" : "off"} the agent ${ruleName(before)}`;
      const logDetails = { happened: "statusChanged", summary };
      return describe(firm, firm.edit("agentRules", id, { status, since, savedById }, logDetails));
    },
  },
  "agentRules.delete": {
    right: "agents:delete",
    run: ({ firm }, { id }) => {
      const rule = firm.getOrThrow("agentRules", id);
      firm.remove("agentRules", id, { summary: `deleted the agent ${ruleName(rule)}` });
      return {};
    },
  },
});
