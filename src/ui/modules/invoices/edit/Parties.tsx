import { type ReactNode, useState } from "react";
import type { BillingOrg } from "@/contract/billingOrgs";
import type { Client } from "@/contract/clients";
import type { Invoice } from "@/contract/invoices";
import { useBillingOrgs } from "@/ui/data/billingOrgs";
import { useClients } from "@/ui/data/clients";
import { Button } from "@/ui/kit/Button";
import { BillingOrgSelect } from "@/ui/modules/invoices/BillingOrgSelect";
import { ClientSearch } from "./ClientSearch";

interface PartiesProps {
  /** "Invoice" */
  label: string;
  /** The stored document. Its parties have names also once they are deleted. */
  invoice?: Invoice;
  billingOrgId: string;
  onBillingOrgChange: (id: string) => void;
  clientId: string;
  onClientChange: (id: string) => void;
}

/** Who a document is from, and to. */
export function Parties({
  label,
  invoice,
  billingOrgId,
  onBillingOrgChange,
  clientId,
  onClientChange,
}: PartiesProps) {
  const billingOrgs = useBillingOrgs().data ?? [];
  const clients = useClients().data;
  /** It stays while a client is chosen: who takes another one goes on from there. */
  const [search, setSearch] = useState("");
  const billingOrg = billingOrgs.find(({ id }) => id === billingOrgId);
  const client = clients?.find(({ id }) => id === clientId);
  const storedName = invoice?.clientId === clientId ? invoice.clientName : undefined;
  return (
    <div className="grid shrink-0 grid-cols-2 rounded-card border border-faint bg-card shadow-card">
      <Party title="Billing Organization" aside="(Your details)">
        <BillingOrgSelect
          aria-label="Billing Organization"
          invoice={invoice}
          value={billingOrgId}
          onValueChange={onBillingOrgChange}
        />
        {billingOrg && <Details party={billingOrg} pan={billingOrg.pan} />}
      </Party>
      <Party title={`${label} To`} aside="(Client's details)">
        {clientId ? (
          <>
            <div className="flex h-9 items-center gap-2 rounded-control bg-search px-[11px] text-primary">
              <span className="min-w-0 truncate">
                {client?.businessName ?? storedName ?? (clients ? "—" : "Loading…")}
              </span>
              <span className="shrink-0 font-mono text-small">{client?.clientCode}</span>
              <Button variant="link" className="-mr-2 ml-auto" onClick={() => onClientChange("")}>
                Change
              </Button>
            </div>
            {client && <Details party={client} />}
          </>
        ) : (
          <ClientSearch
            aria-label={`${label} To`}
            text={search}
            onTextChange={setSearch}
            onChoose={onClientChange}
          />
        )}
      </Party>
    </div>
  );
}

interface PartyProps {
  title: string;
  aside: string;
  children: ReactNode;
}

const Party = ({ title, aside, children }: PartyProps) => (
  <section className="min-w-0 p-4 last:border-faint last:border-l short:py-3">
    <h2 className="mb-2 font-bold text-heading text-primary">
      {title} <small className="ml-1 font-normal text-faint text-small">{aside}</small>
    </h2>
    {children}
  </section>
);

interface DetailsProps {
  party: Pick<BillingOrg | Client, "addressLine1" | "city" | "state" | "pincode" | "gstin">;
  pan?: string;
}

const Details = ({ party: { addressLine1, city, state, pincode, gstin }, pan }: DetailsProps) => (
  <div className="mt-2 px-3 text-small text-subtle leading-[18px] wrap-anywhere">
    <p>{[addressLine1, city, state, pincode].filter(Boolean).join(", ") || "—"}</p>
    <p className="flex flex-wrap gap-x-5">
      {gstin && (
        <span>
          GSTIN: <span className="font-mono">{gstin}</span>
        </span>
      )}
      {pan && (
        <span>
          PAN: <span className="font-mono">{pan}</span>
        </span>
      )}
    </p>
  </div>
);
