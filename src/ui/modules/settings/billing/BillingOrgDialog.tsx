import { Pencil } from "lucide-react";
import type { BillingOrg } from "@/contract/billingOrgs";
import { useCreateBillingOrg, useUpdateBillingOrg } from "@/ui/data/billingOrgs";
import {
  BusinessEntityField,
  CountryField,
  CurrencyField,
  StateField,
} from "@/ui/modules/clients/form/businessFields";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { BankAccountsSection } from "./BankAccountsSection";
import { LogoUpload } from "./LogoUpload";

const billingOrgFields = fieldsFor<"billingOrgs.create" | "billingOrgs.update">()({
  legalName: "",
  tradeName: "",
  businessEmail: null,
  mobile: "",
  invoicePrefix: "",
  currency: "Rupees",
  businessEntity: "",
  businessType: "",
  gstin: "",
  pan: "",
  addressLine1: "",
  addressLine2: "",
  city: "",
  country: "India",
  state: "",
  pincode: "",
});

interface BillingOrgDialogProps {
  /** The organisation to edit. Without it, the dialog adds a new one. */
  editing?: BillingOrg;
  onClose: () => void;
}

export function BillingOrgDialog({ editing, onClose }: BillingOrgDialogProps) {
  const create = useCreateBillingOrg();
  const update = useUpdateBillingOrg();
  const form = useRecordForm(billingOrgFields, editing);
  const { values } = form;
  const { save, isSaving } = useSaving(
    () =>
      editing
        ? form.update((changes) => update.mutateAsync({ id: editing.id, ...changes }))
        : create.mutateAsync(form.filledValues()),
    { errorTitle: "Could not save billing organization", form, close: onClose },
  );

  return (
    <EditDialog
      title={editing ? "Edit Billing Organization" : "Add Billing Organization"}
      width={780}
      form={form}
      onClose={onClose}
      onSave={save}
      isSaving={isSaving}
      canSave={values.legalName.trim() !== ""}
      saveIcon={Pencil}
    >
      <LogoUpload org={editing} />
      <FieldGrid columns={3}>
        <TextField form={form} name="legalName" label="Business Name" required />
        <TextField form={form} name="tradeName" label="Brand Name" />
        <TextField form={form} name="businessEmail" label="Business Email" type="email" />
        <TextField form={form} name="mobile" label="Mobile Number" mono />
        <TextField
          form={form}
          name="invoicePrefix"
          label="Invoice Prefix"
          hint="Up to 5 letters and digits, e.g. INV"
          mono
        />
        <CurrencyField form={form} name="currency" label="Currency" className="col-start-1" />
        <BusinessEntityField
          form={form}
          name="businessEntity"
          label="Business Entity"
          placeholder="Select entity"
        />
        <TextField form={form} name="businessType" label="Business Type" />
        <TextField form={form} name="gstin" label="GSTIN" mono capitals />
        <TextField form={form} name="pan" label="PAN" mono capitals className="col-span-2" />
        <TextField form={form} name="addressLine1" label="Address Line 1" />
        <TextField form={form} name="addressLine2" label="Address Line 2" />
        <TextField form={form} name="city" label="City" />
        <CountryField form={form} name="country" label="Country" />
        <StateField form={form} name="state" label="State" placeholder="Select state" />
        <TextField form={form} name="pincode" label="PIN Code" mono />
      </FieldGrid>
      {editing && <BankAccountsSection billingOrgId={editing.id} />}
    </EditDialog>
  );
}
