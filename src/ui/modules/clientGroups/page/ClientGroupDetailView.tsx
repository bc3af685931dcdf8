import { FolderTree, IndianRupee, Info, Pencil, ReceiptIndianRupee, Users, Wallet } from "lucide-react";
import { type ComponentType, type ReactNode, useState } from "react";
import type { ClientGroup } from "@/contract/clientGroups";
import { amountOwed } from "@/rules/clientGroups/amountOwed";
import {
  useClientGroup,
  useClientGroupMembers,
  useClientGroupStats,
  useDeleteClientGroup,
} from "@/ui/data/clientGroups";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { Icon } from "@/ui/kit/Icon";
import { formatAmount } from "@/ui/kit/numbers";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { businessInitials, pluralize } from "@/ui/kit/text";
import { AddClientGroupDialog } from "@/ui/modules/clientGroups/form/AddClientGroupDialog";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { useTabState } from "@/ui/navigation/useTabState";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { GroupInvoicesTab } from "./GroupInvoicesTab";
import { GroupMembersTab } from "./GroupMembersTab";
import { GroupOverview } from "./GroupOverview";
import { GroupTasksTab } from "./GroupTasksTab";

interface GroupTab {
  id: string;
  label: string;
  renderContent: (group: ClientGroup, openTab: (id: string) => void) => ReactNode;
}

const TABS: GroupTab[] = [
  {
    id: "overview",
    label: "Overview",
    renderContent: (group, openTab) => <GroupOverview group={group} onViewAll={() => openTab("members")} />,
  },
  { id: "members", label: "Members", renderContent: (group) => <GroupMembersTab group={group} /> },
  {
    id: "tasks",
    label: "Tasks",
    renderContent: ({ id }) => <MemberClientRecords groupId={id} noun="tasks" Component={GroupTasksTab} />,
  },
  {
    id: "invoices",
    label: "Invoices",
    renderContent: ({ id }) => (
      <MemberClientRecords groupId={id} noun="invoices" Component={GroupInvoicesTab} />
    ),
  },
];

export function ClientGroupDetailView({ groupId }: { groupId: string }) {
  const query = useClientGroup(groupId);
  const [selectedTab, selectTab] = useTabState("tab", "overview");
  const { id: tab, renderContent } = TABS.find(({ id }) => id === selectedTab) ?? TABS[0];
  return (
    <LoadedRecord query={query} noun="client group" loadingNoun="group">
      {(group) => (
        <>
          <GroupHeader group={group}>
            <SegmentedTabs aria-label="Client group" items={TABS} value={tab} onValueChange={selectTab} />
          </GroupHeader>
          <ScreenBody key={tab}>
            {group.isPartlySeen && (
              <p className="flex shrink-0 items-center gap-1.5 text-small text-subtle">
                <Icon icon={Info} size={14} />
                You can't see some clients of this group. They aren't counted here, and only colleagues who
                can see all of its clients can change the group.
              </p>
            )}
            {renderContent(group, selectTab)}
          </ScreenBody>
        </>
      )}
    </LoadedRecord>
  );
}

interface MemberClientRecordsProps {
  groupId: string;
  /** Used in loading and error messages, such as "tasks". */
  noun: string;
  Component: ComponentType<{ clientIds: readonly string[] }>;
}

function MemberClientRecords({ groupId, noun, Component }: MemberClientRecordsProps) {
  const members = useClientGroupMembers(groupId);
  return (
    <QueryState query={members} noun={noun}>
      <Component clientIds={members.data?.map(({ id }) => id) ?? []} />
    </QueryState>
  );
}

function openNewInvoice({ name, billToClientId }: ClientGroup) {
  if (billToClientId) {
    const view = {
      kind: "invoiceAdd",
      documentType: "invoice",
      initialClientId: billToClientId,
    } as const;
    return useShellStore.getState().openView(view, `Invoice for ${name}`);
  }
  useToastStore.getState().push({
    title: 'Set a "Bill to" client first',
    body: "Edit this group to choose one.",
    tone: "info",
  });
}

function GroupHeader({ group, children }: { group: ClientGroup; children: ReactNode }) {
  const { id, name, code, category, memberCount, billToClientName, isPartlySeen } = group;
  useTabTitle(name);
  const { goBack, label } = useBack();
  const stats = useClientGroupStats(id).data;
  const [openDialog, setOpenDialog] = useState<"edit" | "delete">();
  const closeDialog = () => setOpenDialog(undefined);
  const { save: deleteGroup } = useSaving(useDeleteClientGroup().mutateAsync, {
    successMessage: { title: "Client group deleted", body: name },
    errorTitle: "Could not delete client group",
    close: goBack,
  });

  return (
    <DetailHeader
      title={name}
      onBack={goBack}
      backLabel={label}
      leading={<Avatar size={56} initials={businessInitials(name)} />}
      chips={
        (code || category) && (
          <>
            {code && (
              <Badge variant="blue" className="font-mono">
                {code}
              </Badge>
            )}
            {category && <Badge variant="purple">{category}</Badge>}
          </>
        )
      }
      meta={[
        { icon: Users, hue: "blue", label: "Members", value: pluralize(memberCount, "client") },
        {
          icon: Wallet,
          hue: "orange",
          label: "Bill to",
          value: billToClientName ?? (isPartlySeen ? "—" : "Not set"),
        },
        {
          icon: IndianRupee,
          hue: "green",
          label: "Outstanding",
          value: formatAmount(amountOwed(stats?.outstandingAmount)),
        },
        ...(code ? [{ icon: FolderTree, hue: "teal", label: "Group code", value: code } as const] : []),
      ]}
      actions={
        <>
          {(billToClientName || !isPartlySeen) && (
            <Button variant="primary" onClick={() => openNewInvoice(group)}>
              <Icon icon={ReceiptIndianRupee} size={14} />
              Group Invoice
            </Button>
          )}
          {!isPartlySeen && (
            <>
              <Button onClick={() => setOpenDialog("edit")}>
                <Icon icon={Pencil} size={13} />
                Edit
              </Button>
              <MoreMenu label="More actions">
                <DropdownMenuItem danger onSelect={() => setOpenDialog("delete")}>
                  Delete Group
                </DropdownMenuItem>
              </MoreMenu>
            </>
          )}
        </>
      }
    >
      {children}
      {openDialog === "edit" && <AddClientGroupDialog editing={group} onClose={closeDialog} />}
      {openDialog === "delete" && (
        <ConfirmDialog
          onClose={closeDialog}
          tone="danger"
          title="Delete this client group?"
          description={`This removes "${name}" and unlinks all its member clients. This can't be undone.`}
          confirmLabel="Delete"
          onConfirm={() => {
            deleteGroup(id);
          }}
        />
      )}
    </DetailHeader>
  );
}
