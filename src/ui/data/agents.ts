import { queryOptions, useQuery } from "@tanstack/react-query";
import type { AgentModule } from "@/contract/constants/agents";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

const agentRulesHttpSource = {
  list: (module?: AgentModule) => callApi("agentRules.list", { module }),
  fireLog: async () => (await callApi("agentFireLog.list", {})).items,
};

const agentMessageTemplatesHttpSource = {
  list: async (module?: AgentModule) => (await callApi("agentMessageTemplates.list", { module })).items,
};

const agentRulesQuery = (module?: AgentModule) =>
  queryOptions({
    queryKey: ["agentRules", "list", module ?? "all"],
    queryFn: () => agentRulesHttpSource.list(module),
  });

/** The firm's agents for a module, newest first. */
export const useAgentRules = (module?: AgentModule) =>
  useQuery({ ...agentRulesQuery(module), select: ({ items }) => items });

/** Why the user can't change a module's agents. Undefined if they can. */
export const useAgentsReadOnlyReason = (module: AgentModule) =>
  useQuery({ ...agentRulesQuery(module), select: ({ whyReadOnly }) => whyReadOnly }).data;

/** The log of the agents' runs and their results, latest first. */
export const useAgentFireLog = () =>
  useQuery({ queryKey: ["agentRules", "fireLog", "all"], queryFn: agentRulesHttpSource.fireLog });

/** The firm's saved message templates for the agents of a module. */
export const useAgentMessageTemplates = (module?: AgentModule) =>
  useQuery({
    queryKey: ["agentMessageTemplates", "list", module ?? "all"],
    queryFn: () => agentMessageTemplatesHttpSource.list(module),
  });

export const useCreateAgentRule = () => useApiMutation("agentRules.create");
export const useUpdateAgentRule = () => useApiMutation("agentRules.update");
export const useSetAgentRuleStatus = () => useApiMutation("agentRules.setStatus");
export const useDeleteAgentRule = () => useApiMutation("agentRules.delete", sendId);

export const useCreateAgentMessageTemplate = () => useApiMutation("agentMessageTemplates.create");
export const useDeleteAgentMessageTemplate = () => useApiMutation("agentMessageTemplates.delete", sendId);
