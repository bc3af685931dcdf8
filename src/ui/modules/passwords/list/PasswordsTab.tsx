import { Key } from "lucide-react";
import { useState } from "react";
import { useClientPasswords } from "@/ui/data/clientPasswords";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { AddPasswordDialog } from "@/ui/modules/passwords/form/AddPasswordDialog";
import { openPassword } from "@/ui/modules/passwords/openPassword";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { clientPasswordColumns } from "./passwordColumns";

/** The tab on a client's page with the client's logins for portals. */
export function PasswordsTab({ clientId }: { clientId: string }) {
  const query = useClientPasswords(clientId);
  const passwords = query.data ?? [];
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();

  return (
    <SectionCard
      icon={Key}
      hue="red"
      title="Passwords"
      count={query.data?.length}
      actions={
        <Button size="sm" variant="primary" onClick={() => setIsAdding(true)}>
          + Add password
        </Button>
      }
    >
      {passwords.length > 0 ? (
        <DataTable
          columns={clientPasswordColumns(({ id }) => setEditedId(id))}
          data={passwords}
          onRowClick={openPassword}
        />
      ) : (
        <QueryState query={query} noun="passwords">
          <EmptyState
            icon={Key}
            title="No passwords saved"
            description="Store client portal credentials securely."
          />
        </QueryState>
      )}
      {isAdding && <AddPasswordDialog initialClientId={clientId} onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={passwords.find(({ id }) => id === editedId)} noun="password">
        {(password) => (
          <AddPasswordDialog
            initialClientId={clientId}
            editing={password}
            onClose={() => setEditedId(undefined)}
          />
        )}
      </OpenRecord>
    </SectionCard>
  );
}
