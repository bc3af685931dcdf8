import {
  Building2,
  ChevronDown,
  FilePen,
  IdCard,
  Key,
  ListChecks,
  MapPin,
  ReceiptIndianRupee,
  StickyNote,
} from "lucide-react";
import { type ReactNode, useState } from "react";
import { type ClientRecord, useClientDetail } from "@/ui/data/clients";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { Icon } from "@/ui/kit/Icon";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { businessInitials } from "@/ui/kit/text";
import { ClientStatusBadge } from "@/ui/modules/clients/StatusBadges";
import { AddDscDialog } from "@/ui/modules/dsc/form/AddDscDialog";
import { DscTab } from "@/ui/modules/dsc/list/DscTab";
import { AddPasswordDialog } from "@/ui/modules/passwords/form/AddPasswordDialog";
import { PasswordsTab } from "@/ui/modules/passwords/list/PasswordsTab";
import { AddTaskDialog } from "@/ui/modules/tasks/add/AddTaskDialog";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { useTabState } from "@/ui/navigation/useTabState";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { AssigneeTab } from "./AssigneeTab";
import { ClientDocumentsTab } from "./ClientDocumentsTab";
import { ComplianceTab } from "./ComplianceTab";
import { ContactsTab } from "./ContactsTab";
import { DocsTab } from "./DocsTab";
import { GroupTab } from "./GroupTab";
import { LedgerTab } from "./LedgerTab";
import { MasterTab } from "./MasterTab";
import { NotesTab } from "./NotesTab";
import { RecurringTab } from "./RecurringTab";
import { ServicesTab } from "./ServicesTab";
import { SlaTab } from "./SlaTab";
import { TasksTab } from "./TasksTab";

interface ClientTab {
  id: string;
  label: string;
  /** `noteFocusRequest` increases each time the user chooses to add a note. */
  renderContent: (client: ClientRecord, noteFocusRequest: number) => ReactNode;
}

const TABS: ClientTab[] = [
  { id: "master", label: "Master", renderContent: (client) => <MasterTab client={client} /> },
  { id: "contacts", label: "Contacts", renderContent: ({ id }) => <ContactsTab clientId={id} /> },
  { id: "assignee", label: "Assignee", renderContent: ({ id }) => <AssigneeTab clientId={id} /> },
  { id: "sla", label: "Client Agreements", renderContent: ({ id }) => <SlaTab clientId={id} /> },
  { id: "tasks", label: "Tasks", renderContent: ({ id }) => <TasksTab clientId={id} /> },
  { id: "ledger", label: "Ledger", renderContent: ({ id }) => <LedgerTab clientId={id} /> },
  {
    id: "recurring",
    label: "Recurring",
    renderContent: ({ id, businessName }) => <RecurringTab clientId={id} clientName={businessName} />,
  },
  { id: "compliance", label: "Compliance", renderContent: ({ id }) => <ComplianceTab clientId={id} /> },
  {
    id: "notes",
    label: "Notes",
    renderContent: ({ id }, noteFocusRequest) => <NotesTab clientId={id} focusRequest={noteFocusRequest} />,
  },
  { id: "passwords", label: "Passwords", renderContent: ({ id }) => <PasswordsTab clientId={id} /> },
  { id: "dsc", label: "Digital Signatures", renderContent: ({ id }) => <DscTab clientId={id} /> },
  { id: "group", label: "Group Companies", renderContent: () => <GroupTab groups={[]} /> },
  { id: "docs", label: "Document", renderContent: () => <DocsTab docs={[]} /> },
  {
    id: "clientDocuments",
    label: "Documents",
    renderContent: ({ id }) => <ClientDocumentsTab clientId={id} />,
  },
  { id: "services", label: "Services", renderContent: ({ id }) => <ServicesTab clientId={id} /> },
];

interface ClientDetailViewProps {
  clientId: string;
  initialTab?: string;
}

export function ClientDetailView({ clientId, initialTab = "master" }: ClientDetailViewProps) {
  const query = useClientDetail(clientId);
  return (
    <LoadedRecord query={query} noun="client">
      {(client) => <ClientPage client={client} initialTab={initialTab} />}
    </LoadedRecord>
  );
}

function ClientPage({ client, initialTab }: { client: ClientRecord; initialTab: string }) {
  const [selectedTab, selectTab] = useTabState("tab", initialTab);
  const { id: tab, renderContent } = TABS.find(({ id }) => id === selectedTab) ?? TABS[0];
  const [noteFocusRequest, setNoteFocusRequest] = useState(0);
  const taskDialog = useEntryDialog();
  const [openDialog, setOpenDialog] = useState<"passwords" | "dsc">();

  function addTask() {
    selectTab("tasks");
    taskDialog.open();
  }
  function addNote() {
    selectTab("notes");
    setNoteFocusRequest((count) => count + 1);
  }

  function openTabAndDialog(tab: "passwords" | "dsc") {
    selectTab(tab);
    setOpenDialog(tab);
  }
  const closeDialog = () => setOpenDialog(undefined);

  return (
    <>
      <ClientHeader
        client={client}
        addMenuItems={
          <>
            <DropdownMenuItem icon={ListChecks} onSelect={addTask}>
              Task
            </DropdownMenuItem>
            <DropdownMenuItem icon={StickyNote} onSelect={addNote}>
              Note
            </DropdownMenuItem>
            <DropdownMenuItem icon={Key} onSelect={() => openTabAndDialog("passwords")}>
              Password
            </DropdownMenuItem>
            <DropdownMenuItem icon={FilePen} onSelect={() => openTabAndDialog("dsc")}>
              DSC
            </DropdownMenuItem>
          </>
        }
      >
        <SegmentedTabs aria-label="Client" items={TABS} value={tab} onValueChange={selectTab} />
      </ClientHeader>
      <ScreenBody key={tab}>{renderContent(client, noteFocusRequest)}</ScreenBody>
      {taskDialog.dialog && <AddTaskDialog initialClientId={client.id} {...taskDialog.dialog} />}
      {openDialog === "passwords" && <AddPasswordDialog initialClientId={client.id} onClose={closeDialog} />}
      {openDialog === "dsc" && <AddDscDialog initialClientId={client.id} onClose={closeDialog} />}
    </>
  );
}

interface ClientHeaderProps {
  client: ClientRecord;
  addMenuItems: ReactNode;
  children: ReactNode;
}

function ClientHeader({ client, addMenuItems, children }: ClientHeaderProps) {
  useTabTitle(client.businessName);
  const { goBack, label } = useBack();
  const editClient = () =>
    useShellStore
      .getState()
      .openView({ kind: "clientAdd", clientId: client.id }, `Edit ${client.businessName}`);

  return (
    <DetailHeader
      title={client.businessName}
      onBack={goBack}
      backLabel={label}
      leading={<Avatar size={56} initials={businessInitials(client.businessName)} />}
      chips={
        <>
          <span className="rounded-full bg-search px-2 py-px font-medium font-mono text-muted text-tiny">
            {client.clientCode}
          </span>
          <ClientStatusBadge status={client.status} />
        </>
      }
      meta={[
        { icon: Building2, hue: "blue", label: "Entity", value: client.businessEntity },
        { icon: ReceiptIndianRupee, hue: "purple", label: "GSTIN", value: client.gstin },
        { icon: IdCard, hue: "orange", label: "PAN", value: client.pan },
        {
          icon: MapPin,
          hue: "teal",
          label: "Location",
          value: [client.city, client.state].filter(Boolean).join(", "),
        },
      ]}
      actions={
        <>
          <Button onClick={editClient}>Edit</Button>
          <DropdownMenu>
            <DropdownMenuTrigger>
              <Button variant="tinted">
                + Add
                <Icon icon={ChevronDown} size={13} />
              </Button>
            </DropdownMenuTrigger>
            <DropdownMenuContent>{addMenuItems}</DropdownMenuContent>
          </DropdownMenu>
          <MoreMenu label="More actions">
            <DropdownMenuItem onSelect={() => showComingSoonToast("Duplicate client")}>
              Duplicate
            </DropdownMenuItem>
            <DropdownMenuItem onSelect={() => showComingSoonToast("Export client")}>Export</DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuItem danger onSelect={() => showComingSoonToast("Archive client")}>
              Archive
            </DropdownMenuItem>
          </MoreMenu>
        </>
      }
    >
      {children}
    </DetailHeader>
  );
}
