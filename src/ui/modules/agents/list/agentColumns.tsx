import { Mail, Pencil, Trash2 } from "lucide-react";
import type { AgentRule } from "@/contract/agentRules";
import { recipientLabels, ruleName, triggerLabel } from "@/rules/agents/labels";
import { useIsAgentSwitching, useSetAgentRuleStatus } from "@/ui/data/agents";
import { Badge } from "@/ui/kit/Badge";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { badgeColumn, codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { useSwitching } from "@/ui/records/useSwitching";
import { formatTriggeredAt } from "./firedAt";

interface AgentActions {
  /** They can only be read, switched off and deleted. */
  isReadOnly: boolean;
  onEdit: (rule: AgentRule) => void;
  onDelete: (rule: AgentRule) => void;
}

const isOn = ({ status }: AgentRule) => status === "published";

function AgentSwitch({ rule, isReadOnly }: { rule: AgentRule; isReadOnly: boolean }) {
  const setStatus = useSetAgentRuleStatus().mutateAsync;
  const agent = useSwitching(
    isOn(rule),
    (isOn) => setStatus({ id: rule.id, status: isOn ? "published" : "paused" }),
    { failed: "Could not switch the agent" },
  );
  const isAnySwitching = useIsAgentSwitching();
  return (
    <ToggleSwitch
      size="sm"
      className="mr-2"
      aria-label={agent.isOn ? "Disable agent" : "Enable agent"}
      checked={agent.isOn}
      disabled={agent.isSaving || isAnySwitching || (isReadOnly && !agent.isOn)}
      onCheckedChange={agent.press}
    />
  );
}

export const agentColumns = ({ isReadOnly, onEdit, onDelete }: AgentActions): TableColumn<AgentRule>[] => [
  nameColumn("Name", ruleName, { width: 220 }),
  textColumn("Trigger", ({ module, triggerEvent }) => triggerLabel(module, triggerEvent)),
  {
    header: "Channel",
    width: 100,
    cell: ({ channel }) => (
      <Badge>
        <Icon icon={Mail} size={12} />
        {channel === "email" ? "Email" : channel}
      </Badge>
    ),
  },
  textColumn("Recipients", ({ recipientRoles }) => recipientLabels(recipientRoles), { width: 130 }),
  codeColumn("Last Triggered", ({ lastTriggeredAt }) => formatTriggeredAt(lastTriggeredAt), { width: 166 }),
  badgeColumn(
    "Status",
    (rule) => (isOn(rule) ? "Enabled" : "Disabled"),
    (rule) => (isOn(rule) ? "success" : "neutral"),
    { width: 100 },
  ),
  {
    header: "Actions",
    width: 130,
    numeric: true,
    // In a small window, too, agents are switched on and off without scrolling.
    pinned: "end",
    keepsClicks: true,
    cell: (rule) => (
      <div className="flex items-center justify-end">
        <AgentSwitch rule={rule} isReadOnly={isReadOnly} />
        <IconButton icon={Pencil} title="Edit agent" onClick={() => onEdit(rule)} />
        <IconButton icon={Trash2} title="Delete agent" color="danger" onClick={() => onDelete(rule)} />
      </div>
    ),
  },
];
