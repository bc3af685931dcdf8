import { ClipboardList, Plus } from "lucide-react";
import { useState } from "react";
import type { AgentRule } from "@/contract/agentRules";
import type { AgentModule } from "@/contract/constants/agents";
import { MODULE_LABEL, ruleName } from "@/rules/agents/labels";
import {
  useAgentRules,
  useAgentsReadOnlyReason,
  useDeleteAgentRule,
  useSetAgentRuleStatus,
} from "@/ui/data/agents";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { tabIdFor } from "@/ui/navigation/views";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { agentColumns } from "./agentColumns";

const getSearchTexts = (rule: AgentRule) => [ruleName(rule)];

const openRule = (rule: AgentRule) =>
  useShellStore
    .getState()
    .openView({ kind: "agentBuilder", module: rule.module, ruleId: rule.id }, ruleName(rule));

export function AgentModuleListView({ module }: { module: AgentModule }) {
  const label = MODULE_LABEL[module];
  const query = useAgentRules(module);
  const readOnlyReason = useAgentsReadOnlyReason(module);
  const statusMutation = useSetAgentRuleStatus();
  const list = useList(query.data, { getSearchTexts });
  const [ruleToDelete, setRuleToDelete] = useState<AgentRule>();
  const { goBack, label: backLabel } = useBack();
  function openNewAgent() {
    const { tabState, closeTab, openView } = useShellStore.getState();
    const view = { kind: "agentBuilder", module } as const;
    const id = tabIdFor(view);
    // The tab for a new agent may still show one that was saved but couldn't be published. It is in this list now, so
    // the next new agent needs an empty tab.
    if (tabState[id]?.created) closeTab(id);
    openView(view, `New ${label} Agent`);
  }

  return (
    <>
      <DetailHeader
        title={`${label} Agents`}
        subtitle={readOnlyReason ?? `Existing ${label.toLowerCase()} agents.`}
        leading={<IconTile icon={ClipboardList} hue="blue" size={48} />}
        onBack={goBack}
        backLabel={backLabel}
        actions={
          <>
            <div className="w-70 narrow:w-56">
              <ListToolbar list={list} placeholder="Search" />
            </div>
            <Button variant="primary" size="lg" disabled={!!readOnlyReason} onClick={openNewAgent}>
              <Icon icon={Plus} size={14} />
              New Agent
            </Button>
          </>
        }
      />
      <ScreenBody>
        <DataTable
          columns={agentColumns({
            isReadOnly: !!readOnlyReason,
            statusMutation,
            onEdit: openRule,
            onDelete: setRuleToDelete,
          })}
          {...list.tableProps}
          onRowClick={openRule}
          fillHeight
          emptyState={
            <QueryState query={query} noun="agents">
              <EmptyState
                icon={ClipboardList}
                hue="blue"
                title={`No ${module} agents yet.`}
                description={readOnlyReason ? undefined : "Create one to get started."}
              />
            </QueryState>
          }
        />
      </ScreenBody>
      {ruleToDelete && <DeleteAgentDialog rule={ruleToDelete} onClose={() => setRuleToDelete(undefined)} />}
    </>
  );
}

function DeleteAgentDialog({ rule, onClose }: { rule: AgentRule; onClose: () => void }) {
  const remove = useDeleteAgentRule().mutateAsync;
  return (
    <ConfirmDialog
      onClose={onClose}
      tone="danger"
      title="Delete agent"
      description={`Are you sure you want to delete "${ruleName(rule)}"? This can't be undone.`}
      confirmLabel="Delete"
      errorTitle="Could not delete the agent"
      onConfirm={() => remove(rule.id)}
    />
  );
}
