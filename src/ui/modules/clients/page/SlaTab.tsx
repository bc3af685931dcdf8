import { Handshake } from "lucide-react";
import { useState } from "react";
import type { ClientAgreement } from "@/contract/clientAgreements";
import { NEW_OPTION_COLOR } from "@/contract/constants/settings";
import { useClientAgreements, useDeleteClientAgreement } from "@/ui/data/clientAgreements";
import { useSetting } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { SectionCard } from "@/ui/kit/SectionCard";
import { amountColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { actionsColumn } from "@/ui/records/RowActions";
import { useSaving } from "@/ui/records/useSaving";
import { AddAgreementDialog } from "./AddAgreementDialog";
import { filesColumn } from "./filesColumn";
import { StatusPill } from "./StatusPill";

/** The agreements between the firm and a client. */
export function SlaTab({ clientId }: { clientId: string }) {
  const query = useClientAgreements(clientId);
  const agreements = query.data ?? [];
  const statuses = useSetting("sla_status");
  const getStatusColor = (status: string) =>
    statuses.find(({ label }) => label === status)?.color ?? NEW_OPTION_COLOR;
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();
  const [agreementToDelete, setAgreementToDelete] = useState<ClientAgreement>();
  const deletion = useSaving(useDeleteClientAgreement().mutateAsync, {
    successMessage: "Agreement deleted",
    errorTitle: "Could not delete agreement",
  });

  return (
    <SectionCard
      icon={Handshake}
      hue="purple"
      title="Client Agreements"
      count={query.data?.length}
      actions={
        <Button size="sm" variant="primary" onClick={() => setIsAdding(true)}>
          + Add agreement
        </Button>
      }
    >
      {agreements.length > 0 ? (
        <DataTable
          columns={createColumns(getStatusColor, ({ id }) => setEditedId(id), setAgreementToDelete)}
          data={agreements}
        />
      ) : (
        <QueryState query={query} noun="agreements">
          <EmptyState
            icon={Handshake}
            hue="purple"
            title="No agreements"
            description="Add a client agreement to start tracking engagement and billing."
          />
        </QueryState>
      )}
      {isAdding && <AddAgreementDialog clientId={clientId} onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={agreements.find(({ id }) => id === editedId)} noun="agreement">
        {(agreement) => (
          <AddAgreementDialog
            clientId={clientId}
            editing={agreement}
            onClose={() => setEditedId(undefined)}
          />
        )}
      </OpenRecord>
      {agreementToDelete && (
        <ConfirmDialog
          onClose={() => setAgreementToDelete(undefined)}
          tone="danger"
          title="Delete agreement"
          description={`Are you sure you want to delete "${agreementToDelete.documentName}"? This can't be undone.`}
          confirmLabel="Delete"
          onConfirm={() => deletion.save(agreementToDelete.id)}
        />
      )}
    </SectionCard>
  );
}

const createColumns = (
  getStatusColor: (status: string) => string,
  onEdit: (agreement: ClientAgreement) => void,
  onDelete: (agreement: ClientAgreement) => void,
): TableColumn<ClientAgreement>[] => [
  nameColumn("Name of document", (agreement) => (
    <button
      type="button"
      className="block max-w-full truncate font-semibold text-brand hover:underline"
      onClick={() => onEdit(agreement)}
    >
      {agreement.documentName}
    </button>
  )),
  dateColumn("Engagement start date", ({ engagementStart }) => engagementStart, { width: 164 }),
  dateColumn("Engagement End Date", ({ engagementEnd }) => engagementEnd, { width: 164 }),
  {
    header: "Status",
    width: 120,
    cell: ({ status }) => <StatusPill status={status} color={getStatusColor(status)} />,
  },
  textColumn("Billing Frequency", ({ billingFrequency }) => billingFrequency, { width: 140 }),
  amountColumn("Retainer Fee", ({ retainerFee }) => retainerFee || null, { width: 120 }),
  filesColumn(({ fileCount }) => fileCount),
  {
    ...actionsColumn(({ documentName }) => `agreement ${documentName}`, {
      onEdit: onEdit,
      onDelete: onDelete,
    }),
    header: "Action",
  },
];
