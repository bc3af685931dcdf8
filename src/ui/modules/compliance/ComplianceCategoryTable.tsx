import { ShieldCheck } from "lucide-react";
import { useCallback, useMemo } from "react";
import {
  type Filing,
  filingBadge,
  filingColumnGroups,
  filingsInCategory,
  findPeriodTask,
} from "@/rules/compliance/filings";
import { type ClientRecord, useClients } from "@/ui/data/clients";
import { useTasks } from "@/ui/data/tasks";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { Cell, LeadCell, PeriodMatrixGrid } from "@/ui/kit/tables/PeriodMatrixGrid";
import { compareNames } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { openClient } from "@/ui/modules/clients/openClient";
import { QueryState } from "@/ui/records/QueryState";

interface Row extends Filing {
  client: ClientRecord;
}

const matchesSearch = ({ client, serviceName }: Row, searchText: string) =>
  [client.gstin, client.legalName, client.businessName, serviceName].some((field) =>
    field?.toLowerCase().includes(searchText),
  );

interface ComplianceCategoryTableProps {
  /** The name of a service category, such as "GST". */
  category: string;
  /** The first calendar year of the financial year, such as 2026 for FY 2026-27. */
  fy: number;
  search: string;
}

/** Shows the status of all clients' returns in a category, with a column for each period. */
export function ComplianceCategoryTable({ category, fy, search }: ComplianceCategoryTableProps) {
  const tasks = useTasks();
  const clients = useClients();
  const today = useToday();
  const allRows = useMemo(() => {
    const clientsById = new Map(clients.data?.map((client) => [client.id, client]));
    return filingsInCategory(tasks.data ?? [], category)
      .flatMap((filing): Row[] => {
        const client = clientsById.get(filing.clientId);
        return client ? [{ ...filing, client }] : [];
      })
      .sort((one, other) => compareNames(one.client.businessName, other.client.businessName));
  }, [tasks.data, clients.data, category]);
  const searchText = search.trim().toLowerCase();
  const rows = useMemo(() => allRows.filter((row) => matchesSearch(row, searchText)), [allRows, searchText]);
  const groups = useMemo(() => filingColumnGroups(fy), [fy]);
  const clientCount = new Set(rows.map(({ clientId }) => clientId)).size;

  // Memoized, so that typing a search text doesn't render the visible rows again.
  const renderRow = useCallback(
    (row: Row) => (
      <>
        <LeadCell>
          <div className="flex items-center gap-3">
            <Checkbox
              disabled
              title="Coming soon"
              aria-label={`Select ${row.client.businessName}`}
              checked={false}
              onCheckedChange={() => {}}
            />
            <div className="min-w-0">
              <button
                type="button"
                className="block max-w-full truncate font-semibold text-primary leading-4.5 hover:text-brand hover:underline"
                onClick={() => openClient(row.client)}
              >
                {row.client.businessName}
              </button>
              <p className="truncate text-faint text-tiny">
                <span className="font-mono">{row.client.gstin || "—"}</span>
                {row.client.state && ` · ${row.client.state}`}
              </p>
            </div>
          </div>
        </LeadCell>
        <LeadCell>
          <p className="truncate">{row.serviceName}</p>
        </LeadCell>
        {groups.map(({ label, columns }) =>
          columns.map(({ key }) => {
            const task = label === row.frequency ? findPeriodTask(row, key) : undefined;
            return <Cell key={key} badge={task && filingBadge(task, today)} />;
          }),
        )}
      </>
    ),
    [groups, today],
  );

  if (rows.length === 0) {
    return (
      <QueryState query={tasks} noun="tasks">
        <QueryState query={clients} noun="clients">
          {allRows.length > 0 ? (
            <EmptyState
              icon={ShieldCheck}
              title="No clients match"
              description="Clear the search to see all of them."
            />
          ) : (
            <EmptyState icon={ShieldCheck} title={`No clients enrolled in a ${category} service yet.`} />
          )}
        </QueryState>
      </QueryState>
    );
  }
  return (
    <PeriodMatrixGrid
      leadColumns={[
        { label: `Clients (${clientCount})`, width: 290 },
        { label: "Service", width: 170 },
      ]}
      groups={groups}
      rows={rows}
    >
      {renderRow}
    </PeriodMatrixGrid>
  );
}
