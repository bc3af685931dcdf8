import type { ComponentProps } from "react";
import type { Invoice } from "@/contract/invoices";
import { useBillingOrgs } from "@/ui/data/billingOrgs";
import { Select } from "@/ui/kit/fields/Select";
import { OPTIONS_NOT_LOADED, withCurrent } from "@/ui/kit/fields/selectOptions";

interface BillingOrgSelectProps
  extends Omit<ComponentProps<typeof Select>, "options" | "placeholder" | "disabled"> {
  /** What the form is about: its organisation can be chosen also once it is deleted. */
  invoice?: Invoice;
}

/** Under which of its names the firm bills, or gets money. */
export function BillingOrgSelect({ invoice, ...select }: BillingOrgSelectProps) {
  const billingOrgs = useBillingOrgs().data;
  const options = withCurrent(
    billingOrgs?.map(({ id, legalName }) => ({ value: id, label: legalName })) ?? OPTIONS_NOT_LOADED,
    invoice?.billingOrgId,
    invoice?.billingOrgName,
  );
  // A new firm bills nothing before it has one.
  const hasNone = billingOrgs && options.length === 0;
  return (
    <Select
      {...select}
      placeholder={hasNone ? "None yet: add one in the settings" : "Select billing organization"}
      disabled={hasNone}
      options={options}
    />
  );
}
