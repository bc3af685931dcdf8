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

const STATUS_ICON = { success: CircleCheck, partial: TriangleAlert, failed: CircleX, skipped: SkipForward };

/** The history has no text search. */
const getSearchTexts = () => [];
const FILTERS = { status: { getValues: ({ status }: AgentFireLogEntry) => status } };

interface AgentHistoryProps {
  /** The status of the shown entries. If empty, all entries are shown. */
  statusFilter: string;
  onStatusFilterChange: (status: string) => void;
}

/** The log of the agents' runs and their results. */
export function AgentHistory({ statusFilter, onStatusFilterChange }: AgentHistoryProps) {
  const query = useAgentFireLog();
  const list = useList(query.data, {
    getSearchTexts,
    filters: FILTERS,
    adjustStored: (storedQuery) => ({ ...storedQuery, chosen: { status: statusFilter } }),
  });
  const cardProps = (status: AgentFireStatus | "" = "") => ({
    ...list.cardProps("status", status),
    // Unlike on other screens, a click on the active card doesn't remove the filter.
    onClick: () => {
      list.changeQuery({ chosen: { status } });
      onStatusFilterChange(status);
    },
  });

  return (
    <>
      <StatCardStrip
        items={[
          { label: "Total Executions", icon: Zap, ...cardProps() },
          ...agentFireStatuses.map((status) => ({
            label: FIRE_STATUS_LABEL[status],
            icon: STATUS_ICON[status],
            tone: FIRE_STATUS_VARIANT[status],
            ...cardProps(status),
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
