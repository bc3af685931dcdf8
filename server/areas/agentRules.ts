import { answers } from "@server/door/answers";
import type { Firm } from "@server/store/firm";
import type { AgentRuleRecord } from "@server/store/tables/agents";
import type { AgentRule, agentRuleOperations } from "@/contract/agentRules";
import { ruleName } from "@/rules/agents/labels";

const describe = (firm: Firm, { savedById, since, ...rule }: AgentRuleRecord): AgentRule => ({
  // Also when it told of a client whom the caller doesn't see.
  lastTriggeredAt: firm.whole.find("agentFireLog", { agentRuleId: rule.id })?.createdAt ?? null,
  ...rule,
});

export const agentRules = answers<typeof agentRuleOperations>({
  "agentRules.list": {
    right: "agents:view",
    run: ({ firm }, { module }) => ({
      items: firm.list("agentRules", { module }).map((rule) => describe(firm, rule)),
    }),
  },
  "agentRules.create": {
    right: "agents:create",
    run: ({ firm, caller }, input) => {
      const rule = { subject: null, body: null, ...input, status: "draft" as const, since: null };
      const summary = `added the agent ${ruleName(input)}`;
      return describe(firm, firm.add("agentRules", { ...rule, savedById: caller.id }, { summary }));
    },
  },
  "agentRules.update": {
    right: "agents:edit",
    run: ({ firm, caller, clock }, { id, ...changes }) => {
      const before = firm.need("agentRules", id);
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
    run: ({ firm, caller, clock }, { id, status }) => {
      const before = firm.need("agentRules", id);
      const isOn = status === "published";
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
      const rule = firm.need("agentRules", id);
      firm.remove("agentRules", id, { summary: `deleted the agent ${ruleName(rule)}` });
      return {};
    },
  },
});
