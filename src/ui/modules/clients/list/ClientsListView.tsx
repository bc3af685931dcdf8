import { CalendarPlus, CircleCheck, FileCheck, Plus, Users } from "lucide-react";
import { useMemo, useState } from "react";
import { clientToExportRow } from "@/rules/clients/clientSpreadsheet";
import { type ClientRecord, useClients, useDeleteClient } from "@/ui/data/clients";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { useToday } from "@/ui/kit/useToday";
import { openClient } from "@/ui/modules/clients/openClient";
import { PageActions } from "@/ui/navigation/PageActions";
import { useShellStore } from "@/ui/navigation/shellStore";
import { DeleteDialog } from "@/ui/records/DeleteDialog";
import { ExportButton } from "@/ui/records/ExportButton";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { clientColumns } from "./clientColumns";
import { ImportClientsDialog } from "./ImportClientsDialog";
import { SelectedClientsBar } from "./SelectedClientsBar";

const getSearchTexts = ({ businessName, legalName, clientCode }: ClientRecord) => [
  businessName,
  legalName,
  clientCode,
];

/** The cards above the list count the clients by these values. `month` is the current month, such as "2027-01". */
const createFilters = (month: string) => ({
  kind: {
    getValues: ({ status, gstin, creationDate }: ClientRecord) => [
      status,
      gstin && "GST Registered",
      creationDate.startsWith(month) && "Added this month",
    ],
  },
});

const { openView } = useShellStore.getState();
const addClient = () => openView({ kind: "clientAdd" }, "Add Client");
const editClient = ({ id, businessName }: ClientRecord) =>
  openView({ kind: "clientAdd", clientId: id }, businessName);

export function ClientsListView() {
  const query = useClients();
  const month = useToday().slice(0, 7);
  const filters = useMemo(() => createFilters(month), [month]);
  const list = useList(query.data, { getSearchTexts, filters });
  const selection = useSelection(query.data);
  const [clientToDelete, setClientToDelete] = useState<ClientRecord>();
  const [isImporting, setIsImporting] = useState(false);
  const deleteClient = useDeleteClient();

  const addButton = (
    <Button variant="primary" title="Add client (Ctrl N)" onClick={addClient}>
      <Icon icon={Plus} size={14} />
      Add client
    </Button>
  );

  return (
    <ScreenBody>
      <PageActions>
        <ExportButton noun="clients" records={query.data} toRow={clientToExportRow} />
        <Button onClick={() => setIsImporting(true)}>Import</Button>
        {addButton}
      </PageActions>

      <StatCardStrip
        items={[
          { label: "Total Clients", icon: Users, ...list.cardProps("kind") },
          { label: "Active", icon: CircleCheck, tone: "success", ...list.cardProps("kind", "Active") },
          { label: "GST Registered", icon: FileCheck, ...list.cardProps("kind", "GST Registered") },
          {
            label: "Added this month",
            icon: CalendarPlus,
            tone: "warning",
            ...list.cardProps("kind", "Added this month"),
          },
        ]}
      />

      <ListToolbar list={list} placeholder="Search clients…">
        <SelectedClientsBar clientIds={selection.ids} onClear={selection.clear} />
      </ListToolbar>

      <DataTable
        columns={clientColumns({ onEdit: editClient, onDelete: setClientToDelete })}
        {...list.tableProps}
        {...selection.tableProps}
        onRowClick={openClient}
        fillHeight
        emptyState={
          <QueryState query={query} noun="clients">
            <EmptyState
              icon={Users}
              title="No rows"
              description="Add your first client or adjust the search to see results."
              action={addButton}
            />
          </QueryState>
        }
      />

      {clientToDelete && (
        <DeleteDialog
          noun="client"
          name={clientToDelete.businessName}
          description={`"${clientToDelete.businessName}" will be removed from the client list. This can't be undone.`}
          onDelete={() => deleteClient.mutateAsync(clientToDelete.id)}
          onClose={() => setClientToDelete(undefined)}
        />
      )}
      {isImporting && <ImportClientsDialog onClose={() => setIsImporting(false)} />}
    </ScreenBody>
  );
}
