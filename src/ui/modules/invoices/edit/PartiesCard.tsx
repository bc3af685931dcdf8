import { type ReactNode, useState } from "react";
import type { BillingOrg } from "@/contract/billingOrgs";
import type { Client } from "@/contract/clients";
import type { Invoice } from "@/contract/invoices";
import { useBillingOrgs } from "@/ui/data/billingOrgs";
import { useClients } from "@/ui/data/clients";
import { Button } from "@/ui/kit/Button";
import { BillingOrgSelect } from "@/ui/modules/invoices/BillingOrgSelect";
import { ClientSearch } from "./ClientSearch";

interface PartiesCardProps {
  /** The document type's label, such as "Invoice". */
  label: string;
  /** The stored document. It still contains the names of a deleted client and billing organisation. */
  invoice?: Invoice;
  billingOrgId: string;
  onBillingOrgChange: (id: string) => void;
  clientId: string;
  onClientChange: (id: string) => void;
}

/** Selects the billing organisation and the client of a document. */
export function PartiesCard({
  label,
  invoice,
  billingOrgId,
  onBillingOrgChange,
  clientId,
  onClientChange,
}: PartiesCardProps) {
  const billingOrgs = useBillingOrgs().data ?? [];
  const clients = useClients().data;
  // Kept while a client is selected: after a click on "Change", the same results are shown again.
  const [searchText, setSearchText] = useState("");
  const billingOrg = billingOrgs.find(({ id }) => id === billingOrgId);
  const client = clients?.find(({ id }) => id === clientId);
  const storedClientName = invoice?.clientId === clientId ? invoice.clientName : undefined;
  return (
    <div className="grid shrink-0 grid-cols-2 rounded-card border border-faint bg-card shadow-card">
      <PartySection title="Billing Organization" subtitle="(Your details)">
        <BillingOrgSelect
          aria-label="Billing Organization"
          invoice={invoice}
          value={billingOrgId}
          onValueChange={onBillingOrgChange}
        />
        {billingOrg && <PartyDetails party={billingOrg} pan={billingOrg.pan} />}
      </PartySection>
      <PartySection title={`${label} To`} subtitle="(Client's details)">
        {clientId ? (
          <>
            <div className="flex h-9 items-center gap-2 rounded-control bg-search px-[11px] text-primary">
              <span className="min-w-0 truncate">
                {client?.businessName ?? storedClientName ?? (clients ? "—" : "Loading…")}
              </span>
              <span className="shrink-0 font-mono text-small">{client?.clientCode}</span>
              <Button variant="link" className="-mr-2 ml-auto" onClick={() => onClientChange("")}>
                Change
              </Button>
            </div>
            {client && <PartyDetails party={client} />}
          </>
        ) : (
          <ClientSearch
            aria-label={`${label} To`}
            text={searchText}
            onTextChange={setSearchText}
            onChoose={onClientChange}
          />
        )}
      </PartySection>
    </div>
  );
}

interface PartySectionProps {
  title: string;
  subtitle: string;
  children: ReactNode;
}

const PartySection = ({ title, subtitle, children }: PartySectionProps) => (
  <section className="min-w-0 p-4 last:border-faint last:border-l short:py-3">
    <h2 className="mb-2 font-bold text-heading text-primary">
      {title} <small className="ml-1 font-normal text-faint text-small">{subtitle}</small>
    </h2>
    {children}
  </section>
);

interface PartyDetailsProps {
  party: Pick<BillingOrg | Client, "addressLine1" | "city" | "state" | "pincode" | "gstin">;
  pan?: string;
}

const PartyDetails = ({ party: { addressLine1, city, state, pincode, gstin }, pan }: PartyDetailsProps) => (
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
