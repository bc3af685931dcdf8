import { LOST_STATUS } from "@/contract/constants/leads";
import { useUpdateLead } from "@/ui/data/leads";
import { useMasterDataAdd, usePicklist } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Select } from "@/ui/kit/fields/Select";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { useSaving } from "@/ui/records/useSaving";

interface MarkLeadLostDialogProps {
  leadId: string;
  onClose: () => void;
}

export function MarkLeadLostDialog({ leadId, onClose }: MarkLeadLostDialogProps) {
  const [reason, setReason] = useDialogState(`${leadId} lost`, "");
  const reasons = usePicklist("lead_lost_reasons", reason);
  const addReason = useMasterDataAdd("lead_lost_reasons", "reason");
  const { save, isSaving } = useSaving(useUpdateLead().mutateAsync, {
    successMessage: "Lead marked as lost",
    errorTitle: "Could not update lead",
    close: onClose,
  });

  return (
    <Dialog
      onClose={onClose}
      isSaving={isSaving}
      title="Mark Lead as Lost"
      width={400}
      hasUnsavedInput={reason !== ""}
      footer={
        <>
          <Button size="sm" disabled={isSaving} onClick={onClose}>
            Cancel
          </Button>
          <Button
            size="sm"
            variant="danger"
            disabled={isSaving}
            onClick={() => save({ id: leadId, status: LOST_STATUS, lostReason: reason || undefined })}
          >
            {isSaving ? "Saving…" : "Mark as Lost"}
          </Button>
        </>
      }
    >
      <FormField label="Reason (optional)">
        <Select
          placeholder="Select a reason"
          options={reasons}
          value={reason}
          onValueChange={setReason}
          addNew={addReason}
        />
      </FormField>
    </Dialog>
  );
}
