import type { Lead } from "@/contract/leads";
import { useCreateLead, useUpdateLead } from "@/ui/data/leads";
import { useAssignableOptions, useMemberName } from "@/ui/data/team";
import { withCurrent } from "@/ui/kit/fields/selectOptions";
import { AddressFields } from "@/ui/modules/clients/form/AddressFields";
import { BusinessEntityField, CurrencyField } from "@/ui/modules/clients/form/businessFields";
import { billingFields, fillFromGstin, gstinVerificationField } from "@/ui/modules/clients/form/clientForm";
import { GstinField } from "@/ui/modules/clients/form/GstinField";
import { EditDialog } from "@/ui/records/EditDialog";
import { DialogSection, FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { PicklistField } from "@/ui/records/PicklistField";
import { AmountField, SelectField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const leadFields = {
  ...billingFields,
  ...fieldsFor<"leads.create" | "leads.update">()({
    contactPersonName: "",
    businessName: "",
    businessEntity: "",
    mobile: "",
    email: null,
    referredBy: "",
    source: "",
    dealType: "",
    dealValue: null,
    assignedTo: null,
  }),
};
const leadFormFields = { ...leadFields, ...gstinVerificationField };

interface AddLeadDialogProps {
  /** The lead to edit. Without it, the dialog adds a new one. */
  editing?: Lead;
  onClose: () => void;
}

export function AddLeadDialog({ editing, onClose }: AddLeadDialogProps) {
  const createLead = useCreateLead();
  const updateLead = useUpdateLead();
  const form = useRecordForm(leadFormFields, editing);
  const { values, set } = form;
  const assigneeId = editing?.assignedTo;
  const assigneeOptions = withCurrent(useAssignableOptions(), assigneeId, useMemberName(assigneeId) ?? "");
  const { save, isSaving } = useSaving(
    () =>
      editing
        ? form.update((changes) => updateLead.mutateAsync({ id: editing.id, ...changes }))
        : createLead.mutateAsync(form.filledValues(leadFields)),
    {
      successMessage: editing ? "Lead updated" : "Lead added",
      errorTitle: editing ? "Could not update lead" : "Could not add lead",
      form,
      close: onClose,
    },
  );

  return (
    <EditDialog
      title={editing ? "Edit Lead" : "Add Lead"}
      width={1060}
      headerTone="gray"
      form={form}
      onClose={onClose}
      onSave={save}
      isSaving={isSaving}
      canSave={values.contactPersonName.trim() !== "" && values.currency !== ""}
    >
      <div className="mb-4">
        <FieldGrid columns={3}>
          <TextField form={form} name="contactPersonName" label="Contact Person Name" required />
          <TextField form={form} name="businessName" label="Business Name" />
          <BusinessEntityField form={form} name="businessEntity" label="Business Entity" />
          <TextField form={form} name="mobile" label="Mobile Number" mono />
          <TextField form={form} name="email" label="Email" type="email" />
          <TextField form={form} name="referredBy" label="Referred By" />
          <PicklistField
            form={form}
            name="source"
            label="Source"
            placeholder="Select source"
            list="lead_sources"
            noun="source"
          />
          <PicklistField
            form={form}
            name="dealType"
            label="Deal Type"
            placeholder="Select deal type"
            list="lead_deal_types"
            noun="deal type"
          />
          <AmountField form={form} name="dealValue" label="Deal Value" placeholder="0" />
          <SelectField
            form={form}
            name="assignedTo"
            label="Assigned User"
            placeholder="Select user"
            emptyOptionLabel="Nobody"
            options={assigneeOptions}
          />
          <CurrencyField form={form} name="currency" label="Currency" required />
        </FieldGrid>
      </div>
      <DialogSection title="GST Details">
        <GstinField
          value={values.gstin}
          onChange={(gstin) => set({ gstin })}
          onVerified={(verified) => set((current) => fillFromGstin(current, verified, true))}
          error={form.fieldError("gstin")}
        />
      </DialogSection>
      <DialogSection title="Address Details" columns={3}>
        <AddressFields form={form} />
      </DialogSection>
    </EditDialog>
  );
}
