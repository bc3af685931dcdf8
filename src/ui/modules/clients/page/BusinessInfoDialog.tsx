import type { ClientRecord } from "@/ui/data/clients";
import { BusinessEntityField, CountryField, StateField } from "@/ui/modules/clients/form/businessFields";
import { clientInputFields } from "@/ui/modules/clients/form/clientForm";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useClientSaving } from "./useClientSaving";

interface BusinessInfoDialogProps {
  client: ClientRecord;
  onClose: () => void;
}

export function BusinessInfoDialog({ client, onClose }: BusinessInfoDialogProps) {
  const form = useRecordForm(clientInputFields, client);
  const { values } = form;
  const { save, isSaving } = useClientSaving({ client, subject: "Business info", form, onClose });
  const required = [values.businessName, values.businessEntity, values.legalName, values.clientCode];

  return (
    <EditDialog
      title="Edit Business Info"
      form={form}
      onClose={onClose}
      onSave={() => save(form.update)}
      isSaving={isSaving}
      canSave={required.every((text) => text.trim())}
    >
      <FieldGrid>
        <TextField form={form} name="businessName" label="Business Name" required />
        <BusinessEntityField form={form} name="businessEntity" label="Entity Type" required />
        <TextField form={form} name="legalName" label="Legal Name" required />
        <TextField form={form} name="clientCode" label="Unique ID" required mono />
        <TextField form={form} name="contactName" label="Contact" />
        <TextField form={form} name="mobile" label="Mobile Number" mono />
        <TextField form={form} name="email" label="Email" type="email" />
        <TextField form={form} name="referredBy" label="Referred By" />
        <TextField form={form} name="addressLine1" label="Address Line 1" />
        <TextField form={form} name="addressLine2" label="Address Line 2" />
        <TextField form={form} name="city" label="City" />
        <TextField form={form} name="pincode" label="Pincode" mono />
        <StateField form={form} name="state" label="State" />
        <CountryField form={form} name="country" label="Country" />
        {/* The place of supply can't be emptied, because `ClientAddView` requires it. */}
        <StateField form={form} name="placeOfSupply" label="Place of Supply" emptyOptionLabel="" />
      </FieldGrid>
    </EditDialog>
  );
}
