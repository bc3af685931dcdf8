import type { LucideIcon } from "lucide-react";
import type { AgentModule } from "@/contract/constants/agents";
import { MODULE_LABEL } from "@/rules/agents/labels";
import { useAgentRules } from "@/ui/data/agents";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import type { HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { pluralize } from "@/ui/kit/text";
import { useShellStore } from "@/ui/navigation/shellStore";

interface ModuleRowProps {
  module: AgentModule;
  description: string;
  icon: LucideIcon;
  hue: HueName;
}

/** A module with the number of its active agents. */
export function ModuleRow({ module, description, icon, hue }: ModuleRowProps) {
  const label = MODULE_LABEL[module];
  const openList = () =>
    useShellStore.getState().openView({ kind: "agentModuleList", module }, `${label} Agents`);
  return (
    <tr className="h-17 *:border-faintest *:border-t *:px-3.5">
      <td>
        <span className="flex items-center gap-3 font-semibold text-primary">
          <IconTile icon={icon} hue={hue} />
          {label}
        </span>
      </td>
      <td>{description}</td>
      <td className="whitespace-nowrap">
        <ActiveAgentsBadge module={module} />
      </td>
      <td>
        <button
          type="button"
          className="whitespace-nowrap font-semibold text-brand hover:underline"
          onClick={openList}
        >
          Add Agents +
        </button>
      </td>
    </tr>
  );
}

function ActiveAgentsBadge({ module }: { module: AgentModule }) {
  const { data, error, isFetching, refetch } = useAgentRules(module);
  if (data) {
    const activeCount = data.filter(({ status }) => status === "published").length;
    return (
      <Badge variant={activeCount > 0 ? "success" : "danger"}>{pluralize(activeCount, "Active Agent")}</Badge>
    );
  }
  if (!error || isFetching) return <span className="text-faint">Loading…</span>;
  return (
    <span role="alert" className="text-danger">
      Couldn't load{" "}
      <Button size="sm" onClick={() => refetch()}>
        Try again
      </Button>
    </span>
  );
}
