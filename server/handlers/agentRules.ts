import { defineHandlers, type MemberRequest } from "@server/api/defineHandlers";
import { getFirmForRight } from "@server/api/recordAccess";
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
  // Also when it told of a client whom the caller doesn't see.
  lastTriggeredAt: firm.unrestricted.find("agentFireLog", { agentRuleId: rule.id })?.createdAt ?? null,
  ...rule,
});

/** What the agents of a module tell of, and with which right it is seen. */
const WATCHED = {
  task: { right: "task:view", whose: "tasks", all: "all tasks" },
  dsc: { right: "dsc:view", whose: "clients", all: "the DSCs of all clients" },
  license: { right: "license:view", whose: "clients", all: "the licenses of all clients" },
} as const satisfies Record<AgentModule, { right: Right; whose: TableName; all: string }>;

/** Why somebody only reads a module's agents: they would mail him of what he may not see. */
function whyReadOnly(request: MemberRequest, module: AgentModule): string | undefined {
  const { right, whose, all } = WATCHED[module];
  const seesAll =
    getGrantedScope(request.rights, right) &&
    getFirmForRight(request, right).staffWithVisibleRecords(whose) === "all";
  if (seesAll) return undefined;
  return `Agents watch the whole firm. Only users who may see ${all} can add or change these agents, or switch them on.`;
}

function checkCanWatch(request: MemberRequest, ...modules: AgentModule[]): void {
  for (const module of modules) {
    const reason = whyReadOnly(request, module);
    if (reason) throw new Refusal("forbidden", reason);
  }
}

export const agentRules = defineHandlers<typeof agentRuleOperations>({
  "agentRules.list": {
    right: "agents:view",
    run: (request, { module }) => {
      const { firm } = request;
      const items = firm.list("agentRules", { module }).map((rule) => describe(firm, rule));
      return { items, whyReadOnly: module && whyReadOnly(request, module) };
    },
  },
  "agentRules.create": {
    right: "agents:create",
    run: (request, input) => {
      const { firm, caller } = request;
      checkCanWatch(request, input.module);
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
      checkCanWatch(request, before.module, changes.module ?? before.module);
      const { triggerEvent = before.triggerEvent } = changes;
      // What happened before isn't news: an agent that now looks for late tasks would tell of all there are.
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
      const isOn = status === "published";
      if (isOn) checkCanWatch(request, before.module);
      const since = isOn ? (before.since ?? clock.now()) : null;
      const savedById = isOn ? caller.id : before.savedById;
      const summary = `switched ${isOn ? "on" : "off"} the agent ${ruleName(before)}`;
      const told = { happened: "statusChanged", summary };
      return describe(firm, firm.edit("agentRules", id, { status, since, savedById }, told));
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
