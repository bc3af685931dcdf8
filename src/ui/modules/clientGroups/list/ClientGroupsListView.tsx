import { Circle, FolderTree, IndianRupee, Plus, TriangleAlert, Users } from "lucide-react";
import { useState } from "react";
import type { ClientGroup } from "@/contract/clientGroups";
import { amountOwed } from "@/rules/clientGroups/amountOwed";
import { useClientGroups } from "@/ui/data/clientGroups";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { formatAmount } from "@/ui/kit/numbers";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { AddClientGroupDialog } from "@/ui/modules/clientGroups/form/AddClientGroupDialog";
import { PageActions } from "@/ui/navigation/PageActions";
import { useShellStore } from "@/ui/navigation/shellStore";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { clientGroupColumns } from "./clientGroupColumns";

const getSearchTexts = ({ name, code }: ClientGroup) => [name, code];

const openGroup = ({ id, name }: ClientGroup) =>
  useShellStore.getState().openView({ kind: "clientGroupDetail", groupId: id }, name);

/** Groups of related clients, such as the businesses of a family, or a company and its subsidiaries. */
export function ClientGroupsListView() {
  const query = useClientGroups();
  const list = useList(query.data, { getSearchTexts });
  const [isAdding, setIsAdding] = useState(false);
  const addGroup = () => setIsAdding(true);
  const sumGroups = (getValue: (group: ClientGroup) => number | undefined) =>
    query.data?.reduce((sum, group) => sum + (getValue(group) ?? 0), 0);

  return (
    <ScreenBody>
      <PageActions>
        <Button variant="primary" onClick={addGroup}>
          <Icon icon={Plus} size={14} />
          New group
        </Button>
      </PageActions>

      <StatCardStrip
        items={[
          { label: "Total Groups", icon: FolderTree, value: query.data?.length ?? "—" },
          {
            label: "Total Members",
            icon: Users,
            tone: "neutral",
            value: sumGroups(({ memberCount }) => memberCount) ?? "—",
          },
          {
            label: "Overdue Tasks",
            icon: TriangleAlert,
            tone: "danger",
            value: sumGroups(({ overdueTasks }) => overdueTasks) ?? "—",
          },
          {
            label: "Total Outstanding",
            icon: IndianRupee,
            tone: "warning",
            value: formatAmount(amountOwed(sumGroups(({ outstandingAmount }) => outstandingAmount))),
          },
        ]}
      />

      <ListToolbar list={list} placeholder="Search groups…" />

      <DataTable
        columns={clientGroupColumns}
        {...list.tableProps}
        onRowClick={openGroup}
        fillHeight
        emptyState={
          <QueryState query={query} noun="client groups">
            <EmptyState
              icon={Circle}
              title="No client groups yet"
              description="Group related clients together — a family's entities, a corporate group's subsidiaries — to track them and bill them as one unit."
              action={
                <Button variant="primary" onClick={addGroup}>
                  New Group
                </Button>
              }
            />
          </QueryState>
        }
      />
      {isAdding && <AddClientGroupDialog onClose={() => setIsAdding(false)} />}
    </ScreenBody>
  );
}
