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
import { formatTriggeredAt } from "./formatFiredAt";

interface AgentActions {
  /** If true, the agents can still be switched off and deleted. */
  isReadOnly: boolean;
  /** Shared by all rows: while one agent is being switched, the switches of the others are disabled. */
  statusMutation: ReturnType<typeof useSetAgentRuleStatus>;
  onEdit: (rule: AgentRule) => void;
  onDelete: (rule: AgentRule) => void;
}

const isPublished = ({ status }: AgentRule) => status === "published";

interface AgentSwitchProps extends Pick<AgentActions, "isReadOnly" | "statusMutation"> {
  rule: AgentRule;
}

function AgentSwitch({ rule, isReadOnly, statusMutation }: AgentSwitchProps) {
  const activation = useSavedToggle(
    isPublished(rule),
    (isOn) => statusMutation.mutateAsync({ id: rule.id, status: isOn ? "published" : "paused" }),
    { errorTitle: "Could not switch the agent" },
  );
  return (
    <ToggleSwitch
      size="sm"
      className="mr-2"
      aria-label={activation.isOn ? "Disable agent" : "Enable agent"}
      checked={activation.isOn}
      disabled={activation.isSaving || statusMutation.isPending || (isReadOnly && !activation.isOn)}
      onCheckedChange={activation.toggle}
    />
  );
}

export const agentColumns = ({
  isReadOnly,
  statusMutation,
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
    (rule) => (isPublished(rule) ? "Enabled" : "Disabled"),
    (rule) => (isPublished(rule) ? "success" : "neutral"),
    { width: 100 },
  ),
  {
    header: "Actions",
    width: 130,
    numeric: true,
    // The switches stay visible in a small window.
    pinned: "end",
    blocksRowClick: true,
    cell: (rule) => (
      <div className="flex items-center justify-end">
        <AgentSwitch rule={rule} isReadOnly={isReadOnly} statusMutation={statusMutation} />
        <IconButton icon={Pencil} title="Edit agent" onClick={() => onEdit(rule)} />
        <IconButton icon={Trash2} title="Delete agent" color="danger" onClick={() => onDelete(rule)} />
      </div>
    ),
  },
];
