import { Mail, Pencil, Trash2 } from "lucide-react";
import type { AgentRule } from "@/contract/agentRules";
import { recipientLabels, ruleName, triggerLabel } from "@/rules/agents/labels";
import type { useSetAgentRuleStatus } from "@/ui/data/agents";
import { Badge } from "@/ui/kit/Badge";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { badgeColumn, codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { formatTriggeredAt } from "./firedAt";

interface AgentActions {
  /** They can only be read, switched off and deleted. */
  isReadOnly: boolean;
  /** One for all: while an agent is switched, the others rest. */
  status: ReturnType<typeof useSetAgentRuleStatus>;
  onEdit: (rule: AgentRule) => void;
  onDelete: (rule: AgentRule) => void;
}

const isOn = ({ status }: AgentRule) => status === "published";

interface AgentSwitchProps extends Pick<AgentActions, "isReadOnly" | "status"> {
  rule: AgentRule;
}

function AgentSwitch({ rule, isReadOnly, status }: AgentSwitchProps) {
  const agent = useSavedToggle(
    isOn(rule),
    (isOn) => status.mutateAsync({ id: rule.id, status: isOn ? "published" : "paused" }),
    { errorTitle: "Could not switch the agent" },
  );
  return (
    <ToggleSwitch
      size="sm"
      className="mr-2"
      aria-label={agent.isOn ? "Disable agent" : "Enable agent"}
      checked={agent.isOn}
      disabled={agent.isSaving || status.isPending || (isReadOnly && !agent.isOn)}
      onCheckedChange={agent.toggle}
    />
  );
}

export const agentColumns = ({
  isReadOnly,
  status,
  onEdit,
  onDelete,
}: AgentActions): TableColumn<AgentRule>[] => [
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
    blocksRowClick: true,
    cell: (rule) => (
      <div className="flex items-center justify-end">
        <AgentSwitch rule={rule} isReadOnly={isReadOnly} status={status} />
        <IconButton icon={Pencil} title="Edit agent" onClick={() => onEdit(rule)} />
        <IconButton icon={Trash2} title="Delete agent" color="danger" onClick={() => onDelete(rule)} />
      </div>
    ),
  },
];
