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
  /** The second value grows each time that the user asks to write a note. */
  content: (client: ClientRecord, noteRequests: number) => ReactNode;
}

const TABS: ClientTab[] = [
  { id: "master", label: "Master", content: (client) => <MasterTab client={client} /> },
  { id: "contacts", label: "Contacts", content: ({ id }) => <ContactsTab clientId={id} /> },
  { id: "assignee", label: "Assignee", content: ({ id }) => <AssigneeTab clientId={id} /> },
  { id: "sla", label: "Client Agreements", content: ({ id }) => <SlaTab clientId={id} /> },
  { id: "tasks", label: "Tasks", content: ({ id }) => <TasksTab clientId={id} /> },
  { id: "ledger", label: "Ledger", content: ({ id }) => <LedgerTab clientId={id} /> },
  {
    id: "recurring",
    label: "Recurring",
    content: ({ id, businessName }) => <RecurringTab clientId={id} clientName={businessName} />,
  },
  { id: "compliance", label: "Compliance", content: ({ id }) => <ComplianceTab clientId={id} /> },
  {
    id: "notes",
    label: "Notes",
    content: ({ id }, noteRequests) => <NotesTab clientId={id} focusRequest={noteRequests} />,
  },
  { id: "passwords", label: "Passwords", content: ({ id }) => <PasswordsTab clientId={id} /> },
  { id: "dsc", label: "Digital Signatures", content: ({ id }) => <DscTab clientId={id} /> },
  { id: "group", label: "Group Companies", content: () => <GroupTab groups={[]} /> },
  { id: "docs", label: "Document", content: () => <DocsTab docs={[]} /> },
  { id: "clientDocuments", label: "Documents", content: ({ id }) => <ClientDocumentsTab clientId={id} /> },
  { id: "services", label: "Services", content: ({ id }) => <ServicesTab clientId={id} /> },
];

interface ClientDetailViewProps {
  clientId: string;
  initialTab?: string;
}

/** One client, with all that the firm keeps about it. */
export function ClientDetailView({ clientId, initialTab = "master" }: ClientDetailViewProps) {
  const query = useClientDetail(clientId);
  return (
    <LoadedRecord query={query} noun="client">
      {(client) => <LoadedClient client={client} initialTab={initialTab} />}
    </LoadedRecord>
  );
}

function LoadedClient({ client, initialTab }: { client: ClientRecord; initialTab: string }) {
  const [chosen, setTab] = useTabState("tab", initialTab);
  const { id: tab, content } = TABS.find(({ id }) => id === chosen) ?? TABS[0];
  const [noteRequests, setNoteRequests] = useState(0);
  const newTask = useEntryDialog();
  const [added, setAdded] = useState<"passwords" | "dsc">();

  function addTask() {
    setTab("tasks");
    newTask.open();
  }
  function writeNote() {
    setTab("notes");
    setNoteRequests((count) => count + 1);
  }

  function add(what: "passwords" | "dsc") {
    setTab(what);
    setAdded(what);
  }
  const closeAdded = () => setAdded(undefined);

  return (
    <>
      <ClientHeader
        client={client}
        additions={
          <>
            <DropdownMenuItem icon={ListChecks} onSelect={addTask}>
              Task
            </DropdownMenuItem>
            <DropdownMenuItem icon={StickyNote} onSelect={writeNote}>
              Note
            </DropdownMenuItem>
            <DropdownMenuItem icon={Key} onSelect={() => add("passwords")}>
              Password
            </DropdownMenuItem>
            <DropdownMenuItem icon={FilePen} onSelect={() => add("dsc")}>
              DSC
            </DropdownMenuItem>
          </>
        }
      >
        <SegmentedTabs aria-label="Client" items={TABS} value={tab} onValueChange={setTab} />
      </ClientHeader>
      <ScreenBody key={tab}>{content(client, noteRequests)}</ScreenBody>
      {newTask.dialog && <AddTaskDialog initialClientId={client.id} {...newTask.dialog} />}
      {added === "passwords" && <AddPasswordDialog initialClientId={client.id} onClose={closeAdded} />}
      {added === "dsc" && <AddDscDialog initialClientId={client.id} onClose={closeAdded} />}
    </>
  );
}

interface ClientHeaderProps {
  client: ClientRecord;
  /** The entries of "+ Add". */
  additions: ReactNode;
  children: ReactNode;
}

function ClientHeader({ client, additions, children }: ClientHeaderProps) {
  useTabTitle(client.businessName);
  const { goBack, label } = useBack();
  const edit = () =>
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
          <Button onClick={edit}>Edit</Button>
          <DropdownMenu>
            <DropdownMenuTrigger>
              <Button variant="tinted">
                + Add
                <Icon icon={ChevronDown} size={13} />
              </Button>
            </DropdownMenuTrigger>
            <DropdownMenuContent>{additions}</DropdownMenuContent>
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
