import { Paperclip } from "lucide-react";
import type { ReactNode } from "react";
import type { License } from "@/contract/licenses";
import { useClientDetail } from "@/ui/data/clients";
import { useCreateLicense, useUpdateLicense } from "@/ui/data/licenses";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { StepMarker } from "@/ui/kit/StepMarker";
import { ClientPicker } from "@/ui/records/ClientPicker";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { DateField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const licenseFields = fieldsFor<"licenses.create" | "licenses.update">()({
  licenseName: "",
  registrationNo: null,
  issuedDate: null,
  expiryDate: "",
  url: null,
});
const newLicenseFields = { ...licenseFields, ...fieldsFor<"licenses.create">()({ clientId: "" }) };

interface AddLicenseDialogProps {
  /** The licence to edit. Without it, the dialog adds a new one. */
  editing?: License;
  onClose: () => void;
}

export function AddLicenseDialog({ editing, onClose }: AddLicenseDialogProps) {
  const createLicense = useCreateLicense();
  const updateLicense = useUpdateLicense();
  const form = useRecordForm(newLicenseFields, editing);
  const { values, set } = form;
  const { clientId } = values;
  const clientDetail = useClientDetail(editing ? undefined : clientId).data;
  const client = editing
    ? { businessName: editing.clientName, clientCode: editing.clientCode }
    : clientId
      ? clientDetail
      : undefined;
  const isFilled = values.licenseName.trim() !== "" && values.expiryDate !== "";

  const { save, isSaving } = useSaving(
    () =>
      editing
        ? form.update((changes) => updateLicense.mutateAsync({ id: editing.id, ...changes }))
        : createLicense.mutateAsync(form.filledValues()),
    {
      successMessage: ({ licenseName, clientName }) =>
        editing
          ? "License updated"
          : { title: "License added", body: `${licenseName} has been registered for ${clientName}.` },
      errorTitle: "Could not save license",
      form,
      close: onClose,
    },
  );

  const missingFieldsNote = isFilled ? undefined : "Name and expiry date are required.";
  return (
    <EditDialog
      title={editing ? "Edit License" : "Add License"}
      subtitle={editing ? undefined : "Select a client and fill in license details"}
      width={640}
      onClose={onClose}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={client !== undefined && isFilled}
      saveLabel={editing ? "✓ Save Changes" : "✓ Save License"}
      footerStart={
        <span className="self-center text-small text-subtle">
          {client ? missingFieldsNote : "Select a client to continue."}
        </span>
      }
    >
      <StepHeading marker={<StepMarker index={1} done={client !== undefined} />}>Select Client</StepHeading>
      <ClientPicker
        client={client}
        isFixed={editing !== undefined}
        initialResultCount={6}
        placeholder="Type business name or code…"
        onChoose={(id) => set({ clientId: id })}
      />
      <div className="mt-4">
        <StepHeading marker={<StepMarker index={2} />}>License Details</StepHeading>
      </div>
      <FieldGrid>
        <TextField form={form} name="licenseName" label="Name" required placeholder="Enter Name" />
        <TextField
          form={form}
          name="registrationNo"
          label="Registration No"
          mono
          placeholder="Enter Registration No"
        />
        <DateField form={form} name="issuedDate" label="Issued Date" />
        <DateField form={form} name="expiryDate" label="Expiry Date" required />
        <TextField form={form} name="url" label="URL" placeholder="Enter URL" className="col-span-2" />
      </FieldGrid>
      <Button className="mt-3" onClick={() => showComingSoonToast("Add Attachments")}>
        <Icon icon={Paperclip} size={14} />
        Add Attachments
      </Button>
    </EditDialog>
  );
}

const StepHeading = ({ marker, children }: { marker: ReactNode; children: string }) => (
  <h3 className="mb-2 flex items-center gap-2 font-semibold text-primary">
    {marker}
    {children}
  </h3>
);
