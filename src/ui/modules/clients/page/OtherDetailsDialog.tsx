import type { ClientRecord } from "@/ui/data/clients";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { DateField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useClientSaving } from "./useClientSaving";

export const OTHER_FIELDS = [
  { name: "registrationNo", label: "CIN/LLP" },
  { name: "pan", label: "PAN" },
  { name: "tan", label: "TAN" },
  { name: "udyam", label: "Udyam" },
  { name: "ptecNumber", label: "PTEC Number" },
  { name: "ptrcNumber", label: "PTRC Number" },
  { name: "iecNumber", label: "IEC Number" },
  { name: "pfNumber", label: "Provident Fund" },
  { name: "esiNumber", label: "ESI Registration" },
  { name: "lut", label: "LUT" },
  { name: "dobDoi", label: "DOB/DOI" },
] as const;

const formFields = fieldsFor<"clients.update">()({
  registrationNo: "",
  pan: "",
  tan: "",
  udyam: "",
  ptecNumber: "",
  ptrcNumber: "",
  iecNumber: "",
  pfNumber: "",
  esiNumber: "",
  lut: "",
  dobDoi: "",
});

interface OtherDetailsDialogProps {
  client: ClientRecord;
  onClose: () => void;
}

export function OtherDetailsDialog({ client, onClose }: OtherDetailsDialogProps) {
  const form = useRecordForm(formFields, client);
  const { save, isSaving } = useClientSaving({ client, subject: "Other details", form, onClose });

  return (
    <EditDialog
      title="Edit Other Details"
      form={form}
      onClose={onClose}
      onSave={() => save(form.update)}
      isSaving={isSaving}
    >
      <FieldGrid>
        {OTHER_FIELDS.map(({ name, label }) =>
          name === "dobDoi" ? (
            <DateField key={name} form={form} name={name} label={label} />
          ) : (
            <TextField key={name} form={form} name={name} label={label} mono capitals />
          ),
        )}
      </FieldGrid>
    </EditDialog>
  );
}
