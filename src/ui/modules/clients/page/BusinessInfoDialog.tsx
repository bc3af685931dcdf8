import { COUNTRIES } from "@/contract/choices/clients";
import type { ClientRecord } from "@/ui/data/clients";
import { useMasterDataAdd, usePicklist } from "@/ui/data/settings";
import { EditDialog } from "@/ui/kit/EditDialog";
import { SelectField, TextField } from "@/ui/kit/RecordFields";
import { namedOptions } from "@/ui/kit/selectOptions";
import { differences, useRecordForm } from "@/ui/kit/useRecordForm";
import { STATES } from "@/ui/modules/clients/rules/gstin";
import { useSave } from "./useSave";

const formOf = (client: ClientRecord) => ({
  businessName: client.businessName,
  businessEntity: client.businessEntity,
  legalName: client.legalName,
  clientCode: client.clientCode,
  contactName: client.contactName ?? "",
  mobile: client.mobile ?? "",
  email: client.email ?? "",
  referredBy: client.referredBy ?? "",
  addressLine1: client.addressLine1 ?? "",
  addressLine2: client.addressLine2 ?? "",
  city: client.city ?? "",
  pincode: client.pincode ?? "",
  state: client.state ?? "",
  country: client.country || "India",
  placeOfSupply: client.placeOfSupply ?? "",
});

const forUpdate = (form: ReturnType<typeof formOf>) => ({
  ...form,
  businessName: form.businessName.trim(),
  legalName: form.legalName.trim(),
  clientCode: form.clientCode.trim(),
  email: form.email.trim() || null,
});

interface BusinessInfoDialogProps {
  client: ClientRecord;
  onClose: () => void;
}

export function BusinessInfoDialog({ client, onClose }: BusinessInfoDialogProps) {
  const { save, saving, error } = useSave(client, onClose);
  const form = useRecordForm(formOf(client), error);
  const { before, values } = form;
  const entities = usePicklist("business_entities", values.businessEntity);
  const addEntity = useMasterDataAdd("business_entities", "business entity");
  const sent = forUpdate(values);

  return (
    <EditDialog
      title="Edit Business Info"
      onClose={onClose}
      onSave={() => save(differences(forUpdate(before), sent), "Business info")}
      saving={saving}
      canSave={Boolean(sent.businessName && sent.legalName && sent.clientCode && sent.businessEntity)}
    >
      <div className="grid grid-cols-2 gap-x-4 gap-y-3">
        <TextField form={form} name="businessName" label="Business Name" required />
        <SelectField
          form={form}
          name="businessEntity"
          label="Entity Type"
          required
          options={entities}
          addNew={addEntity}
        />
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
        <SelectField
          form={form}
          name="state"
          label="State"
          placeholder="Select.."
          options={namedOptions(STATES, values.state)}
        />
        <SelectField
          form={form}
          name="country"
          label="Country"
          options={namedOptions(COUNTRIES, values.country)}
        />
        <SelectField
          form={form}
          name="placeOfSupply"
          label="Place of Supply"
          placeholder="Select.."
          options={namedOptions(STATES, values.placeOfSupply)}
        />
      </div>
    </EditDialog>
  );
}
