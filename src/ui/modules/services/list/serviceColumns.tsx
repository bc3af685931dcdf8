import { Lock } from "lucide-react";
import type { Service } from "@/contract/services";
import { Icon } from "@/ui/kit/Icon";
import { amountColumn, badgeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/text";
import { actionsColumn } from "@/ui/records/RowActions";

interface ServiceActions {
  onEdit: (service: Service) => void;
  onDelete: (service: Service) => void;
}

export const serviceColumns = (actions: ServiceActions): TableColumn<Service>[] => [
  dateColumn("Created", ({ createdAt }) => createdAt),
  nameColumn(
    "Name",
    ({ name, isDefault }) => (
      <div className="flex items-center gap-2">
        <TwoLineCell initials={businessInitials(name)} primary={name} />
        {isDefault && <Icon icon={Lock} size={13} color="faint" />}
      </div>
    ),
    { width: 250 },
  ),
  textColumn("Category", ({ category }) => category, { width: 120 }),
  badgeColumn(
    "Recurring",
    ({ isRecurring }) => (isRecurring ? "Yes" : "No"),
    ({ isRecurring }) => (isRecurring ? "success" : "neutral"),
    { width: 96 },
  ),
  badgeColumn(
    "Frequency",
    ({ isRecurring, frequency }) => (isRecurring ? frequency : undefined),
    () => "info",
    { width: 110 },
  ),
  amountColumn("Fee", ({ fee }) => fee, { width: 110 }),
  badgeColumn(
    "SOP",
    ({ sopCount }) => String(sopCount),
    () => "danger",
    { width: 64 },
  ),
  badgeColumn(
    "Sub Tasks",
    ({ subTaskCount }) => String(subTaskCount),
    () => "danger",
    { width: 96 },
  ),
  textColumn("Difficulty", ({ difficulty }) => difficulty, { width: 100, grows: false }),
  badgeColumn(
    "Status",
    ({ status }) => status,
    ({ status }) => (status === "Active" ? "success" : "neutral"),
    { width: 100 },
  ),
  dateColumn("Updated", ({ updatedAt }) => updatedAt),
  actionsColumn(({ name }) => name, actions),
];
