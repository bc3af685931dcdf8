import { Users } from "lucide-react";
import type { ClientGroup } from "@/contract/clientGroups";
import { amountOwed } from "@/rules/clientGroups/amountOwed";
import { Icon } from "@/ui/kit/Icon";
import { formatNumber } from "@/ui/kit/numbers";
import {
  amountColumn,
  badgeColumn,
  codeColumn,
  nameColumn,
  numberColumn,
  textColumn,
} from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";

export const clientGroupColumns: TableColumn<ClientGroup>[] = [
  codeColumn("Code", ({ code }) => code, { width: 96, pinned: true }),
  nameColumn("Name", ({ name }) => name, { width: 200 }),
  badgeColumn(
    "Category",
    ({ category }) => category,
    () => "info",
    { width: 150 },
  ),
  {
    header: "Clients",
    width: 84,
    cell: ({ memberCount }) => (
      <span className="flex items-center gap-1.5">
        <Icon icon={Users} size={14} color="faint" />
        {formatNumber(memberCount)}
      </span>
    ),
  },
  numberColumn("Open Tasks", ({ openTasks }) => openTasks, { width: 100 }),
  badgeColumn(
    "Overdue",
    ({ overdueTasks }) => (overdueTasks ? formatNumber(overdueTasks) : undefined),
    () => "danger",
    { width: 90 },
  ),
  amountColumn("Outstanding", ({ outstandingAmount }) => amountOwed(outstandingAmount), { width: 120 }),
  textColumn("Notes", ({ internalNotes }) => internalNotes, { width: 220 }),
];
