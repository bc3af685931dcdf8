import { Plus, UserCheck, UserMinus, Users, UserX } from "lucide-react";
import { useState } from "react";
import type { TeamMember } from "@/contract/team";
import { useRoles } from "@/ui/data/roles";
import { usePicklist } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { fullName } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { Can } from "@/ui/modules/team/permissions/Can";
import { AddEmployeeWizard } from "@/ui/modules/team/wizard/AddEmployeeWizard";
import { PageActions } from "@/ui/navigation/PageActions";
import { useShellStore } from "@/ui/navigation/shellStore";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { useSelection } from "@/ui/records/useSelection";
import { exportRoster } from "./exportRoster";
import { ImportEmployeesDialog } from "./ImportEmployeesDialog";
import { STAFF_STATUS, teamColumns } from "./teamColumns";
import type { Roster } from "./useRoster";

const openEmployee = (member: TeamMember) =>
  useShellStore.getState().openView({ kind: "teamDetail", employeeId: member.id }, fullName(member));
const COLUMNS = teamColumns(openEmployee);

/** The list of all staff members, including deactivated and resigned ones. */
export function RosterTab({ roster: { query, search, setSearch, list } }: { roster: Roster }) {
  const selection = useSelection(query.data);
  const { chosen } = list.query;
  const departments = usePicklist("departments", chosen.department, { usesDefaultsIfEmpty: true });
  const roles = useRoles().data?.map(({ name }) => name) ?? [];
  const [dialog, setDialog] = useState<"add" | "import">();
  const close = () => setDialog(undefined);
  const today = useToday();
  const exporting = useSaving(
    () =>
      exportRoster(
        list.filteredRecords.map((member) => ({ ...member, status: STAFF_STATUS[member.status].label })),
        today,
      ),
    { successMessage: (isWritten) => isWritten && "Roster exported", errorTitle: "Could not export" },
  );

  return (
    <>
      <PageActions>
        <Button disabled={!query.data || exporting.isSaving} onClick={() => exporting.save()}>
          Export
        </Button>
        <Can module="team" action="create">
          <Button onClick={() => setDialog("import")}>Import</Button>
          <Button variant="primary" onClick={() => setDialog("add")}>
            <Icon icon={Plus} size={14} />
            New member
          </Button>
        </Can>
      </PageActions>

      <StatCardStrip
        items={[
          {
            label: "Active Users",
            icon: UserCheck,
            tone: "success",
            ...list.cardProps("statusGroup", "Active"),
          },
          {
            label: "Deactivated Users",
            icon: UserX,
            tone: "danger",
            ...list.cardProps("statusGroup", "Deactivated"),
          },
          {
            label: "Resigned Users",
            icon: UserMinus,
            tone: "neutral",
            ...list.cardProps("statusGroup", "Resigned"),
          },
        ]}
      />

      <div className="flex shrink-0 flex-wrap items-center gap-2">
        <SearchField value={search} onChange={setSearch} placeholder="Search name, email, phone…" />
        <div className="w-40">
          <Select
            aria-label="Department"
            options={[{ value: "", label: "All Dept" }, ...departments]}
            value={chosen.department ?? ""}
            onValueChange={(department) => list.changeQuery({ chosen: { department } })}
          />
        </div>
        <div className="w-40">
          <Select
            aria-label="Role"
            options={[{ value: "", label: "All Roles" }, ...optionsFromNames(roles, chosen.role)]}
            value={chosen.role ?? ""}
            onValueChange={(role) => list.changeQuery({ chosen: { role } })}
          />
        </div>
      </div>

      <DataTable
        columns={COLUMNS}
        variant="cards"
        rowHeight={76}
        {...list.tableProps}
        {...selection.tableProps}
        onRowClick={openEmployee}
        fillHeight
        emptyState={
          <QueryState query={query} noun="team">
            <EmptyState icon={Users} title="No team members match these filters." />
          </QueryState>
        }
      />

      {dialog === "add" && <AddEmployeeWizard onClose={close} />}
      {dialog === "import" && <ImportEmployeesDialog onClose={close} />}
    </>
  );
}
