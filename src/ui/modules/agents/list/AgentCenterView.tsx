import { BadgeCheck, BookOpen, ListChecks } from "lucide-react";
import { useState } from "react";
import { useAgentRules } from "@/ui/data/agents";
import { ModuleTabs } from "@/ui/kit/ModuleTabs";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useTabState } from "@/ui/navigation/useTabState";
import { isForbidden } from "@/ui/records/describe";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { AgentHistory } from "./AgentHistory";
import { ModuleRow } from "./ModuleRow";

const TABS = [
  { id: "modules", label: "Modules" },
  { id: "history", label: "Agent History" },
];

const MODULES = [
  {
    module: "task",
    description: "Agents for task creation, assignment notifications, and reminders.",
    icon: ListChecks,
    hue: "blue",
  },
  {
    module: "dsc",
    description: "Agents for DSC expiry reminders and renewal notifications.",
    icon: BookOpen,
    hue: "orange",
  },
  {
    module: "license",
    description: "Agents for license expiry reminders and renewal notifications.",
    icon: BadgeCheck,
    hue: "purple",
  },
] as const;

/** Agents send mails automatically when something happens. This screen lists their modules and what they have sent. */
export function AgentCenterView() {
  const [tab, setTab] = useTabState("tab", "modules");
  /** The status filter of the history. It is stored here, because the history is unmounted while "Modules" is open. */
  const [statusFilter, setStatusFilter] = useState("");
  return (
    <>
      <ModuleTabs aria-label="Agents" items={TABS} value={tab} onValueChange={setTab} />
      <ScreenBody key={tab}>
        {tab === "history" ? (
          <AgentHistory statusFilter={statusFilter} onStatusFilterChange={setStatusFilter} />
        ) : (
          <ModuleTable />
        )}
      </ScreenBody>
    </>
  );
}

function ModuleTable() {
  const { error } = useAgentRules(MODULES[0].module);
  return (
    <div className="shrink-0 overflow-x-auto rounded-card border border-faint bg-card shadow-card">
      {isForbidden(error) ? (
        <QueryErrorState noun="agents" error={error} />
      ) : (
        <table className="w-full">
          <thead>
            <tr className="h-9.5 bg-tint text-left text-[11.5px] text-subtle *:px-3.5 *:font-semibold">
              <th>Module</th>
              <th>Description</th>
              <th>Active Agents</th>
              <th>Action</th>
            </tr>
          </thead>
          <tbody>
            {MODULES.map((entry) => (
              <ModuleRow key={entry.module} {...entry} />
            ))}
          </tbody>
        </table>
      )}
    </div>
  );
}
