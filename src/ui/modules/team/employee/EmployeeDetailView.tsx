import { Briefcase, Building2, FileText, Mail, Pencil, Phone, User } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { EmployeeDetail } from "@/contract/team";
import type { PermissionDraft } from "@/rules/team/permissionDraft";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { useEmployeeDetail } from "@/ui/data/team";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { fullName } from "@/ui/kit/text";
import { Can } from "@/ui/modules/team/permissions/Can";
import type { PermissionDraftState } from "@/ui/modules/team/permissions/usePermissionDraft";
import { AddEmployeeWizard } from "@/ui/modules/team/wizard/AddEmployeeWizard";
import { useBack } from "@/ui/navigation/useBack";
import { useTabState } from "@/ui/navigation/useTabState";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { ClaimsTab } from "./ClaimsTab";
import { ClientsTab } from "./ClientsTab";
import { MemberActions } from "./MemberActions";
import { OrganizationTab } from "./OrganizationTab";
import { PermissionsTab } from "./PermissionsTab";
import { ProfileTab } from "./ProfileTab";
import { TasksTab } from "./TasksTab";

interface EmployeeTab {
  id: string;
  label: string;
  renderContent: (employee: EmployeeDetail, isOwn: boolean, draftState: PermissionDraftState) => ReactNode;
}

const TABS: EmployeeTab[] = [
  {
    id: "profile",
    label: "Profile Details",
    renderContent: (employee, isOwn) => <ProfileTab employee={employee} isOwn={isOwn} />,
  },
  {
    id: "reimbursement",
    label: "Reimbursement",
    renderContent: ({ id }, isOwn) => <ClaimsTab employeeId={id} isOwn={isOwn} />,
  },
  { id: "tasks", label: "Tasks", renderContent: ({ id }) => <TasksTab employeeId={id} /> },
  { id: "clients", label: "Clients", renderContent: ({ id }) => <ClientsTab employeeId={id} /> },
  {
    id: "documents",
    label: "Documents",
    renderContent: () => (
      <EmptyState icon={FileText} title="Documents" description="This section will appear here." />
    ),
  },
  {
    id: "permissions",
    label: "Permissions",
    renderContent: (employee, _isOwn, draftState) => (
      <PermissionsTab employee={employee} draftState={draftState} />
    ),
  },
  {
    id: "organization",
    label: "Organization",
    renderContent: (employee) => <OrganizationTab employee={employee} />,
  },
];

/** The page of a staff member. It is also the user's own profile. */
export function EmployeeDetailView({ employeeId }: { employeeId: string }) {
  const query = useEmployeeDetail(employeeId);
  const isOwn = useAuthStore(({ userId }) => userId) === employeeId;
  const [selectedTab, setTab] = useTabState("tab", "profile");
  /**
   * Unlike the selected tab, unsaved permissions aren't kept when the user leaves the page. Otherwise the user could
   * later mistake them for saved ones.
   */
  const permissionDraftState = useState<PermissionDraft>();
  const { id: tab, renderContent } = TABS.find(({ id }) => id === selectedTab) ?? TABS[0];
  return (
    <LoadedRecord query={query} noun="employee">
      {(employee) => (
        <>
          <EmployeeHeader employee={employee} isOwn={isOwn}>
            <SegmentedTabs aria-label="Team member" items={TABS} value={tab} onValueChange={setTab} />
          </EmployeeHeader>
          {/* Users who can't edit permissions have no button there that could get the focus. */}
          <ScreenBody key={tab} isScrollableByKeys={tab === "permissions"}>
            {renderContent(employee, isOwn, permissionDraftState)}
          </ScreenBody>
        </>
      )}
    </LoadedRecord>
  );
}

interface EmployeeHeaderProps {
  employee: EmployeeDetail;
  isOwn: boolean;
  children: ReactNode;
}

function EmployeeHeader({ employee, isOwn, children }: EmployeeHeaderProps) {
  const { employeeCode, status, role } = employee;
  const name = fullName(employee);
  useTabTitle(isOwn ? "My Profile" : name);
  const { goBack, label } = useBack();
  return (
    <DetailHeader
      title={name}
      onBack={goBack}
      backLabel={label}
      leading={<Avatar size={56} initials={employee.initials} />}
      chips={
        <>
          {employeeCode && (
            <span className="rounded-full bg-search px-2 py-px font-medium font-mono text-muted text-tiny">
              {employeeCode}
            </span>
          )}
          <Badge variant={status === "suspended" ? "danger" : "success"}>{status}</Badge>
          {role && <Badge variant="purple">{role}</Badge>}
        </>
      }
      meta={[
        { icon: Briefcase, hue: "blue", label: "Designation", value: employee.designation },
        { icon: Building2, hue: "purple", label: "Department", value: employee.department },
        { icon: Phone, hue: "orange", label: "Mobile", value: employee.mobile },
        { icon: Mail, hue: "teal", label: "Email", value: employee.email },
        { icon: User, hue: "pink", label: "Reports to", value: employee.reportingToName },
      ]}
      actions={
        <>
          <EditButton employeeId={employee.id} />
          <Can module="team" action="edit">
            <MemberActions employee={employee} />
          </Can>
        </>
      }
    >
      {children}
    </DetailHeader>
  );
}

function EditButton({ employeeId }: { employeeId: string }) {
  const canEdit = usePermissions().can("team", "edit");
  const [isEditing, setIsEditing] = useState(false);
  return (
    <span title={canEdit ? undefined : "Your role doesn't include changing staff records"}>
      <Button disabled={!canEdit} onClick={() => setIsEditing(true)}>
        <Icon icon={Pencil} size={13} />
        Edit
      </Button>
      {isEditing && <AddEmployeeWizard employeeId={employeeId} onClose={() => setIsEditing(false)} />}
    </span>
  );
}
