import { CalendarPlus, CircleCheck, FileCheck, type LucideIcon, Plus, Users } from "lucide-react";
import { useMemo, useState } from "react";
import { type ClientRecord, useClients, useDeleteClient } from "@/ui/data/clients";
import { Button } from "@/ui/kit/Button";
import { DataTable } from "@/ui/kit/DataTable";
import { EmptyState } from "@/ui/kit/EmptyState";
import type { Tone } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SearchField } from "@/ui/kit/SearchField";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { clientToExportRow } from "@/ui/modules/clients/rules/clientSheet";
import { PageActions } from "@/ui/navigation/PageActions";
import { useShellStore } from "@/ui/navigation/shellStore";
import { DeleteDialog } from "@/ui/records/DeleteDialog";
import { exportSheet } from "@/ui/records/exportSheet";
import { QueryState } from "@/ui/records/QueryState";
import { useSelection } from "@/ui/records/useSelection";
import { clientColumns } from "./clientColumns";
import { ImportClientsDialog } from "./ImportClientsDialog";
import { SelectedClientsBar } from "./SelectedClientsBar";

interface Card {
  label: string;
  icon: LucideIcon;
  tone: Tone;
  /** The month is the current one, "2027-01". */
  counts: (client: ClientRecord, month: string) => boolean;
}

const ALL: Card = { label: "Total Clients", icon: Users, tone: "brand", counts: () => true };
/** Each counts some of the clients, and shows only these when it is pressed. */
const CARDS: Card[] = [
  ALL,
  { label: "Active", icon: CircleCheck, tone: "success", counts: ({ status }) => status === "Active" },
  { label: "GST Registered", icon: FileCheck, tone: "brand", counts: ({ gstin }) => Boolean(gstin) },
  {
    label: "Added this month",
    icon: CalendarPlus,
    tone: "warning",
    counts: ({ creationDate }, month) => creationDate.startsWith(month),
  },
];

const isFound = ({ businessName, legalName, clientCode }: ClientRecord, search: string) =>
  [businessName, legalName, clientCode].some((text) => text.toLowerCase().includes(search));

const NONE: ClientRecord[] = [];

const { openView } = useShellStore.getState();
const addClient = () => openView({ kind: "clientAdd" }, "Add Client");
const editClient = ({ id, businessName }: ClientRecord) =>
  openView({ kind: "clientAdd", clientId: id }, businessName);
const openClient = ({ id, businessName }: ClientRecord) =>
  openView({ kind: "clientDetail", clientId: id }, businessName);

/** The firm's clients: found, opened, changed many at once, taken in from a spreadsheet and handed out as one. */
export function ClientsListView() {
  const query = useClients();
  const clients = query.data ?? NONE;
  const [card, setCard] = useState(ALL);
  const [search, setSearch] = useState("");
  const selection = useSelection(clients);
  const [deleting, setDeleting] = useState<ClientRecord>();
  const [isImporting, setIsImporting] = useState(false);
  const deleteClient = useDeleteClient();

  const month = new Date().toISOString().slice(0, 7);
  const shown = useMemo(() => {
    const text = search.trim().toLowerCase();
    return clients.filter((client) => card.counts(client, month) && isFound(client, text));
  }, [clients, card, search, month]);

  const addButton = (
    <Button variant="primary" title="Add client (Ctrl N)" onClick={addClient}>
      <Icon icon={Plus} size={14} />
      Add client
    </Button>
  );

  return (
    <ScreenBody>
      <PageActions>
        <Button disabled={!query.data} onClick={() => exportSheet("clients", clients.map(clientToExportRow))}>
          Export
        </Button>
        <Button onClick={() => setIsImporting(true)}>Import</Button>
        {addButton}
      </PageActions>

      <StatCardStrip
        items={CARDS.map((each) => ({
          label: each.label,
          icon: each.icon,
          tone: each.tone,
          value: query.data ? clients.filter((client) => each.counts(client, month)).length : "—",
          active: each === card,
          onClick: () => setCard(each === card ? ALL : each),
        }))}
      />

      <div className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-2">
        <SearchField value={search} onChange={setSearch} placeholder="Search clients…" />
        <SelectedClientsBar clientIds={selection.ids} onClear={selection.clear} />
      </div>

      <DataTable
        columns={clientColumns({ onEdit: editClient, onDelete: setDeleting })}
        data={shown}
        {...selection.table}
        onRowClick={openClient}
        minWidth={1100}
        fillHeight
        emptyState={
          <QueryState query={query} what="clients">
            <EmptyState
              icon={Users}
              title="No rows"
              description="Add your first client or adjust the search to see results."
              action={addButton}
            />
          </QueryState>
        }
      />

      {deleting && (
        <DeleteDialog
          noun="client"
          name={deleting.businessName}
          description={`"${deleting.businessName}" will be removed from the client list. This can't be undone.`}
          onDelete={() => deleteClient.mutateAsync(deleting.id)}
          onClose={() => setDeleting(undefined)}
        />
      )}
      {isImporting && <ImportClientsDialog onClose={() => setIsImporting(false)} />}
    </ScreenBody>
  );
}
