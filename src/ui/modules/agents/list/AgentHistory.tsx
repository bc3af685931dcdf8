import { CircleCheck, CircleX, Clock, SkipForward, TriangleAlert, Zap } from "lucide-react";
import type { AgentFireLogEntry } from "@/contract/agentFireLog";
import { type AgentFireStatus, agentFireStatuses } from "@/contract/constants/agents";
import { useAgentFireLog } from "@/ui/data/agents";
import { EmptyState } from "@/ui/kit/EmptyState";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { FIRE_STATUS_LABEL, FIRE_STATUS_VARIANT, fireLogColumns } from "./fireLogColumns";

const OUTCOMES = { success: CircleCheck, partial: TriangleAlert, failed: CircleX, skipped: SkipForward };

const getSearchTexts = () => [];
const FILTERS = { status: { getValues: ({ status }: AgentFireLogEntry) => status } };

interface AgentHistoryProps {
  /** A status, or nothing for all. */
  outcome: string;
  onOutcome: (outcome: string) => void;
}

/** What came of each time that an agent was set off. */
export function AgentHistory({ outcome, onOutcome }: AgentHistoryProps) {
  const query = useAgentFireLog();
  const list = useList(query.data, {
    getSearchTexts,
    filters: FILTERS,
    adjustStored: (asked) => ({ ...asked, chosen: { status: outcome } }),
  });
  const card = (status: AgentFireStatus | "" = "") => ({
    ...list.cardProps("status", status),
    // Pressed again, it goes on showing the same rows.
    onClick: () => {
      list.changeQuery({ chosen: { status } });
      onOutcome(status);
    },
  });

  return (
    <>
      <StatCardStrip
        items={[
          { label: "Total Executions", icon: Zap, ...card() },
          ...agentFireStatuses.map((status) => ({
            label: FIRE_STATUS_LABEL[status],
            icon: OUTCOMES[status],
            tone: FIRE_STATUS_VARIANT[status],
            ...card(status),
          })),
        ]}
      />
      <DataTable
        columns={fireLogColumns}
        {...list.tableProps}
        fillHeight
        emptyState={
          <QueryState query={query} noun="the agents' history">
            <EmptyState
              icon={Clock}
              title="No execution records found"
              description="Once a published agent fires, every notification sent will show up here."
            />
          </QueryState>
        }
      />
    </>
  );
}
