import { FilePen } from "lucide-react";
import { useState } from "react";
import { useDscList } from "@/ui/data/dsc";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { AddDscDialog } from "@/ui/modules/dsc/form/AddDscDialog";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { clientDscColumns } from "./dscColumns";

/** The tab on a client's page with the client's digital signature certificates. */
export function DscTab({ clientId }: { clientId: string }) {
  const query = useDscList(clientId);
  const dscs = query.data ?? [];
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();

  return (
    <SectionCard
      icon={FilePen}
      hue="amber"
      title="Digital Signatures"
      count={query.data?.length}
      actions={
        <Button size="sm" variant="primary" onClick={() => setIsAdding(true)}>
          + Add DSC
        </Button>
      }
    >
      {dscs.length > 0 ? (
        <DataTable columns={clientDscColumns(({ id }) => setEditedId(id))} data={dscs} />
      ) : (
        <QueryState query={query} noun="DSC records">
          <EmptyState
            icon={FilePen}
            title="No DSC records"
            description="Register digital signature tokens held for this client."
          />
        </QueryState>
      )}
      {isAdding && <AddDscDialog initialClientId={clientId} onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={dscs.find(({ id }) => id === editedId)} noun="DSC">
        {(dsc) => (
          <AddDscDialog initialClientId={clientId} editing={dsc} onClose={() => setEditedId(undefined)} />
        )}
      </OpenRecord>
    </SectionCard>
  );
}
