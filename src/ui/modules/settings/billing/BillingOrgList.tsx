import { Pencil } from "lucide-react";
import { useState } from "react";
import { useBillingOrgs } from "@/ui/data/billingOrgs";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { IconButton } from "@/ui/kit/IconButton";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { BillingOrgDialog } from "./BillingOrgDialog";

/** The organisations in whose names the firm issues invoices. */
export function BillingOrgList() {
  const query = useBillingOrgs();
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();

  return (
    <>
      <QueryState query={query} noun="billing organizations">
        {query.data?.length === 0 && <p className="px-2 py-1.5 text-faint">No billing organizations yet.</p>}
        <ul>
          {query.data?.map(({ id, legalName, isPrimary }) => (
            <li key={id} className="flex min-h-8 items-center gap-2 pl-2">
              <span title={legalName} className="min-w-0 flex-1 truncate text-primary">
                {legalName}
              </span>
              {isPrimary && <Badge variant="success">Primary</Badge>}
              <IconButton
                icon={Pencil}
                title="Edit"
                aria-label={`Edit ${legalName}`}
                onClick={() => setEditedId(id)}
              />
            </li>
          ))}
        </ul>
      </QueryState>
      <Button className="mt-2 w-full" onClick={() => setIsAdding(true)}>
        + Add Organization
      </Button>
      {isAdding && <BillingOrgDialog onClose={() => setIsAdding(false)} />}
      <OpenRecord
        key={editedId}
        record={query.data?.find(({ id }) => id === editedId)}
        noun="billing organization"
      >
        {(org) => <BillingOrgDialog editing={org} onClose={() => setEditedId(undefined)} />}
      </OpenRecord>
    </>
  );
}
