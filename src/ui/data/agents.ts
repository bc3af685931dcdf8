import { queryOptions, useQuery } from "@tanstack/react-query";
import type { AgentModule } from "@/contract/choices/agents";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

const agentRulesHttpSource = {
  list: (module?: AgentModule) => callApi("agentRules.list", { module }),
  fireLog: async () => (await callApi("agentFireLog.list", {})).items,
};

const agentMessageTemplatesHttpSource = {
  list: async (module?: AgentModule) => (await callApi("agentMessageTemplates.list", { module })).items,
};

const rulesQuery = (module?: AgentModule) =>
  queryOptions({
    queryKey: ["agentRules", "list", module ?? "all"],
    queryFn: () => agentRulesHttpSource.list(module),
  });

/** The agents that watch a module, the newest first. */
export const useAgentRules = (module?: AgentModule) =>
  useQuery({ ...rulesQuery(module), select: ({ items }) => items });

/** Why the user only reads a module's agents. Nothing for who may change them. */
export const useWhyAgentsAreReadOnly = (module: AgentModule) =>
  useQuery({ ...rulesQuery(module), select: ({ whyReadOnly }) => whyReadOnly }).data;

/** What came of each time that an agent was set off, the latest first. */
export const useAgentFireLog = () =>
  useQuery({ queryKey: ["agentRules", "fireLog", "all"], queryFn: agentRulesHttpSource.fireLog });

/** The messages that the firm has kept for a module's agents. */
export const useAgentMessageTemplates = (module?: AgentModule) =>
  useQuery({
    queryKey: ["agentMessageTemplates", "list", module ?? "all"],
    queryFn: () => agentMessageTemplatesHttpSource.list(module),
  });

export const useCreateAgentRule = () => useChange("agentRules.create");
export const useUpdateAgentRule = () => useChange("agentRules.update");
export const useSetAgentRuleStatus = () => useChange("agentRules.setStatus");
export const useDeleteAgentRule = () => useChange("agentRules.delete", byId);

export const useCreateAgentMessageTemplate = () => useChange("agentMessageTemplates.create");
export const useDeleteAgentMessageTemplate = () => useChange("agentMessageTemplates.delete", byId);
