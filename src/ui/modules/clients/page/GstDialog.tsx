import { gstFieldsToSave, type VerifiedGstin } from "@/rules/clients/gstin";
import type { ClientRecord } from "@/ui/data/clients";
import { GstinField } from "@/ui/modules/clients/form/GstinField";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFor, localField } from "@/ui/records/fieldsFor";
import { conflictError, type EditedValues } from "@/ui/records/mergeStoredChanges";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useClientSaving } from "./useClientSaving";

const gstFields = fieldsFor<"clients.update">()({ gstin: "" });
const gstFormFields = { ...gstFields, verified: localField<VerifiedGstin | null>(null) };

interface GstDialogProps {
  client: ClientRecord;
  onClose: () => void;
}

/** Adds, replaces or removes a client's GSTIN. A GSTIN can only be saved after it was verified. */
export function GstDialog({ client, onClose }: GstDialogProps) {
  const form = useRecordForm(gstFormFields, client);
  const { gstin, verified } = form.values;
  const storedGstin = form.before.gstin;
  const { save, isSaving } = useClientSaving({ client, subject: "GST details", form, onClose });
  const isEmpty = gstin.trim() === "";
  const isVerified = verified?.gstin === gstin.trim().toUpperCase();

  function createUpdate({ before, values }: EditedValues<typeof form.values>) {
    // The user has only verified the stored GSTIN again, and another user has replaced it since. The merged form then
    // contains the other user's GSTIN.
    if (values.gstin !== gstin) {
      form.set({ gstin });
      throw conflictError([{ path: "gstin", theirs: values.gstin }]);
    }
    return {
      gstin: gstin.trim(),
      madeOf: { gstin: before.gstin },
      ...gstFieldsToSave(gstin, before.gstin, verified?.details),
      ...(!isEmpty && { placeOfSupply: verified?.stateName, pan: client.pan ? undefined : verified?.pan }),
    };
  }

  return (
    <EditDialog
      title={storedGstin ? "Update GSTIN" : "Add GSTIN"}
      width={560}
      form={form}
      onClose={onClose}
      onSave={() => save((send) => form.update((_changes, edited) => send(createUpdate(edited))))}
      isSaving={isSaving}
      canSave={isEmpty || isVerified}
    >
      <GstinField
        value={gstin}
        onChange={(typed) => form.set({ gstin: typed })}
        onVerified={(result) => form.set({ verified: result })}
        error={form.fieldError("gstin")}
      />
      <p className="mt-3 text-small text-subtle">
        Verify the GSTIN, then Save — its status, type, registration date and preference are stored on the
        client. Leave it empty and Save to remove the GSTIN.
      </p>
    </EditDialog>
  );
}
