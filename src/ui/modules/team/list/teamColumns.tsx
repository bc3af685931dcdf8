import type { StaffStatus } from "@/contract/constants/team";
import type { TeamMember } from "@/contract/team";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { badgeColumn, codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { fullName } from "@/ui/kit/text";

export const STAFF_STATUS: Record<StaffStatus, { label: string; variant: BadgeVariant }> = {
  active: { label: "Active", variant: "success" },
  invited: { label: "On Probation", variant: "warning" },
  suspended: { label: "Deactivated", variant: "danger" },
  disabled: { label: "Resigned", variant: "neutral" },
};

/** All other roles have a neutral badge: "Employee", and those that the firm has added. */
const ROLE_VARIANT: Partial<Record<string, BadgeVariant>> = {
  Admin: "success",
  Manager: "info",
  "Articleship Trainee": "warning",
};

/** For numbers that the server doesn't provide yet. The cells show "—". */
const unavailableNumberColumn = (header: string) =>
  textColumn<TeamMember>(header, () => undefined, { width: 86, grows: false });

export const teamColumns = (onOpen: (member: TeamMember) => void): TableColumn<TeamMember>[] => [
  nameColumn(
    "Name",
    (member) => (
      <TwoLineCell
        initials={member.initials}
        primary={fullName(member)}
        secondary={member.email}
        avatarShape="circle"
      />
    ),
    { width: 280 },
  ),
  textColumn("Designation", ({ designation }) => designation, { width: 156 }),
  textColumn("Department", ({ department }) => department, { width: 120 }),
  badgeColumn(
    "Role",
    ({ role }) => role,
    ({ role }) => ROLE_VARIANT[role] ?? "neutral",
    { width: 156 },
  ),
  badgeColumn(
    "Status",
    ({ status }) => STAFF_STATUS[status].label,
    ({ status }) => STAFF_STATUS[status].variant,
  ),
  unavailableNumberColumn("Clients"),
  unavailableNumberColumn("Tasks"),
  unavailableNumberColumn("Recurring"),
  codeColumn("Phone No", ({ mobile }) => mobile, { width: 136 }),
  {
    header: "",
    width: 56,
    blocksRowClick: true,
    cell: (member) => (
      <MoreMenu label={`More actions for ${fullName(member)}`} isInRow>
        <DropdownMenuItem onSelect={() => onOpen(member)}>View profile</DropdownMenuItem>
      </MoreMenu>
    ),
  },
];
