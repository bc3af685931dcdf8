import type { ComponentProps } from "react";
import type { Invoice } from "@/contract/invoices";
import { useBillingOrgs } from "@/ui/data/billingOrgs";
import { Select } from "@/ui/kit/fields/Select";
import { OPTIONS_NOT_LOADED, withCurrent } from "@/ui/kit/fields/selectOptions";

interface BillingOrgSelectProps
  extends Omit<ComponentProps<typeof Select>, "options" | "placeholder" | "disabled"> {
  /** The invoice that the form is for. Its billing organisation is an option even if it was deleted. */
  invoice?: Invoice;
}

export function BillingOrgSelect({ invoice, ...select }: BillingOrgSelectProps) {
  const billingOrgs = useBillingOrgs().data;
  const options = withCurrent(
    billingOrgs?.map(({ id, legalName }) => ({ value: id, label: legalName })) ?? OPTIONS_NOT_LOADED,
    invoice?.billingOrgId,
    invoice?.billingOrgName,
  );
  // A new firm has no billing organisation yet.
  const hasNoBillingOrgs = billingOrgs && options.length === 0;
  return (
    <Select
      {...select}
      placeholder={hasNoBillingOrgs ? "None yet: add one in the settings" : "Select billing organization"}
      disabled={hasNoBillingOrgs}
      options={options}
    />
  );
}
