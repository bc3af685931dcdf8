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
  content: (group: ClientGroup, openTab: (id: string) => void) => ReactNode;
}

const TABS: GroupTab[] = [
  {
    id: "overview",
    label: "Overview",
    content: (group, openTab) => <GroupOverview group={group} onViewAll={() => openTab("members")} />,
  },
  { id: "members", label: "Members", content: (group) => <GroupMembersTab group={group} /> },
  {
    id: "tasks",
    label: "Tasks",
    content: ({ id }) => <OfMembers groupId={id} what="tasks" content={GroupTasksTab} />,
  },
  {
    id: "invoices",
    label: "Invoices",
    content: ({ id }) => <OfMembers groupId={id} what="invoices" content={GroupInvoicesTab} />,
  },
];

/** A group of clients, with what the firm does for all of them. */
export function ClientGroupDetailView({ groupId }: { groupId: string }) {
  const query = useClientGroup(groupId);
  const [chosen, setTab] = useTabState("tab", "overview");
  const { id: tab, content } = TABS.find(({ id }) => id === chosen) ?? TABS[0];
  return (
    <LoadedRecord query={query} noun="client group" loadingNoun="group">
      {(group) => (
        <>
          <GroupHeader group={group}>
            <SegmentedTabs aria-label="Client group" items={TABS} value={tab} onValueChange={setTab} />
          </GroupHeader>
          <ScreenBody key={tab}>
            {group.isPartlySeen && (
              <p className="flex shrink-0 items-center gap-1.5 text-small text-subtle">
                <Icon icon={Info} size={14} />
                Some clients of this group aren't among those that you may see. They don't count here, and
                only a colleague who sees them all can change the group.
              </p>
            )}
            {content(group, setTab)}
          </ScreenBody>
        </>
      )}
    </LoadedRecord>
  );
}

interface OfMembersProps {
  groupId: string;
  /** What is shown, in the middle of a sentence. */
  what: string;
  content: ComponentType<{ clientIds: readonly string[] }>;
}

function OfMembers({ groupId, what, content: Content }: OfMembersProps) {
  const members = useClientGroupMembers(groupId);
  return (
    <QueryState query={members} noun={what}>
      <Content clientIds={members.data?.map(({ id }) => id) ?? []} />
    </QueryState>
  );
}

function startInvoice({ name, billToClientId }: ClientGroup) {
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
  const [dialog, setDialog] = useState<"edit" | "delete">();
  const close = () => setDialog(undefined);
  const { save: remove } = useSaving(useDeleteClientGroup().mutateAsync, {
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
            <Button variant="primary" onClick={() => startInvoice(group)}>
              <Icon icon={ReceiptIndianRupee} size={14} />
              Group Invoice
            </Button>
          )}
          {!isPartlySeen && (
            <>
              <Button onClick={() => setDialog("edit")}>
                <Icon icon={Pencil} size={13} />
                Edit
              </Button>
              <MoreMenu label="More actions">
                <DropdownMenuItem danger onSelect={() => setDialog("delete")}>
                  Delete Group
                </DropdownMenuItem>
              </MoreMenu>
            </>
          )}
        </>
      }
    >
      {children}
      {dialog === "edit" && <AddClientGroupDialog editing={group} onClose={close} />}
      {dialog === "delete" && (
        <ConfirmDialog
          onClose={close}
          tone="danger"
          title="Delete this client group?"
          description={`This removes "${name}" and unlinks all its member clients. This can't be undone.`}
          confirmLabel="Delete"
          onConfirm={() => {
            remove(id);
          }}
        />
      )}
    </DetailHeader>
  );
}
