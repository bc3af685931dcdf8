import type { ClientRecord } from "@/ui/data/clients";
import { EditDialog } from "@/ui/records/EditDialog";
import { TextField } from "@/ui/records/RecordFields";
import { differences, useRecordForm } from "@/ui/records/useRecordForm";
import { useSave } from "./useSave";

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
type OtherForm = Record<(typeof OTHER_FIELDS)[number]["name"], string>;

const formOf = (record: Partial<OtherForm>, write = (text: string) => text) =>
  Object.fromEntries(OTHER_FIELDS.map(({ name }) => [name, write(record[name] ?? "")])) as OtherForm;

const forUpdate = (form: OtherForm) => formOf(form, (text) => text.trim().toUpperCase());

interface OtherDetailsDialogProps {
  client: ClientRecord;
  onClose: () => void;
}

export function OtherDetailsDialog({ client, onClose }: OtherDetailsDialogProps) {
  const { save, saving, error } = useSave(client, onClose);
  const form = useRecordForm(formOf(client), error);

  return (
    <EditDialog
      title="Edit Other Details"
      onClose={onClose}
      onSave={() => save(differences(forUpdate(form.before), forUpdate(form.values)), "Other details")}
      saving={saving}
    >
      <div className="grid grid-cols-2 gap-x-4 gap-y-3">
        {OTHER_FIELDS.map(({ name, label }) => (
          <TextField
            key={name}
            form={form}
            name={name}
            label={label}
            {...(name === "dobDoi" ? { type: "date" } : { mono: true })}
          />
        ))}
      </div>
    </EditDialog>
  );
}
