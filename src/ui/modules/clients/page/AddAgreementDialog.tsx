import { Paperclip } from "lucide-react";
import type { ClientAgreement } from "@/contract/clientAgreements";
import {
  readClientAgreementAttachment,
  useClientAgreementAttachments,
  useCreateClientAgreement,
  useRemoveClientAgreementAttachment,
  useUpdateClientAgreement,
  useUploadClientAgreementAttachment,
} from "@/ui/data/clientAgreements";
import { useMasterDataAdd, useSetting } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useToday } from "@/ui/kit/useToday";
import { EditDialog } from "@/ui/records/EditDialog";
import { FileButtons } from "@/ui/records/FileButtons";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { PicklistField } from "@/ui/records/PicklistField";
import { QueryState } from "@/ui/records/QueryState";
import { AmountField, DateField, SelectField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { formatSize, useStoredFiles } from "@/ui/records/useStoredFiles";

const agreementFields = fieldsFor<"clientAgreements.create" | "clientAgreements.update">()({
  documentName: "",
  status: "",
  engagementStart: "",
  engagementEnd: null,
  billingFrequency: "",
  retainerFee: null,
});

interface AddAgreementDialogProps {
  clientId: string;
  /** The agreement to edit. Without it, the dialog adds a new one. */
  editing?: ClientAgreement;
  onClose: () => void;
}

export function AddAgreementDialog({ clientId, editing, onClose }: AddAgreementDialogProps) {
  const create = useCreateClientAgreement(clientId);
  const update = useUpdateClientAgreement();
  const today = useToday();
  const form = useRecordForm(agreementFields, editing ?? { engagementStart: today });
  const { documentName, status, engagementStart, billingFrequency } = form.values;
  const statuses = useSetting("sla_status").map(({ label }) => label);
  const addStatus = useMasterDataAdd("sla_status", "status", "labeled");

  const { save, isSaving } = useSaving<unknown>(
    () =>
      editing
        ? form.update((changes) => update.mutateAsync({ id: editing.id, ...changes }))
        : create.mutateAsync(form.filledValues()),
    {
      successMessage: editing ? "Agreement updated" : "Agreement added",
      errorTitle: "Could not save agreement",
      form,
      close: onClose,
    },
  );

  return (
    <EditDialog
      title="Client Agreement"
      width={700}
      onClose={onClose}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={[documentName.trim(), status, engagementStart, billingFrequency].every(Boolean)}
    >
      <FieldGrid>
        <TextField
          form={form}
          name="documentName"
          label="Name Of Document"
          placeholder="Document name"
          required
        />
        <SelectField
          form={form}
          name="status"
          label="Status"
          placeholder="Select Status"
          options={optionsFromNames(statuses, status)}
          addNew={addStatus}
          required
        />
        <DateField form={form} name="engagementStart" label="Start Date" required />
        <DateField form={form} name="engagementEnd" label="End Date" />
        <PicklistField
          form={form}
          name="billingFrequency"
          label="Billing Frequency"
          placeholder="Select Billing Frequency"
          list="billing_frequency"
          noun="billing frequency"
          required
        />
        <AmountField
          form={form}
          name="retainerFee"
          label="Retainer Fee"
          placeholder="Enter retainer fee amount"
        />
      </FieldGrid>
      <Attachments agreementId={editing?.id} />
    </EditDialog>
  );
}

/** Attachments are saved immediately, not with the form. They can only be added to an agreement that is stored. */
function Attachments({ agreementId }: { agreementId?: string }) {
  const query = useClientAgreementAttachments(agreementId);
  const files = useStoredFiles({
    upload: useUploadClientAgreementAttachment(agreementId).mutateAsync,
    read: readClientAgreementAttachment,
    remove: useRemoveClientAgreementAttachment().mutateAsync,
  });

  function addAttachment() {
    if (agreementId) return files.add();
    useToastStore.getState().push({
      title: "Save the agreement first",
      body: "Attachments can be added once the agreement is saved.",
      tone: "info",
    });
  }

  return (
    <div className="mt-4">
      <Button size="sm" disabled={files.isAdding} onClick={addAttachment}>
        <Icon icon={Paperclip} size={13} />
        {files.isAdding ? "Uploading…" : "Add Attachments"}
      </Button>
      {agreementId && (
        <QueryState query={query} noun="attachments">
          <ul className="mt-2">
            {query.data?.map(({ id, originalName, sizeBytes }) => (
              <li key={id} className="flex items-center gap-2 border-faintest border-b py-1.5 last:border-0">
                <span title={originalName} className="min-w-0 flex-1 truncate text-primary">
                  {originalName}
                </span>
                <span className="shrink-0 font-mono text-small">{formatSize(sizeBytes)}</span>
                <FileButtons file={{ id, originalName }} files={files} />
              </li>
            ))}
          </ul>
        </QueryState>
      )}
    </div>
  );
}
