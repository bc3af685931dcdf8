import { useState } from "react";
import type { ClientRecord } from "@/ui/data/clients";
import { GstinField } from "@/ui/modules/clients/form/GstinField";
import { gstFieldsFor, type VerifiedGstin } from "@/ui/modules/clients/rules/gstin";
import { EditDialog } from "@/ui/records/EditDialog";
import { differences } from "@/ui/records/useRecordForm";
import { useSave } from "./useSave";

interface GstDialogProps {
  client: ClientRecord;
  onClose: () => void;
}

/** Sets, replaces or removes a client's GSTIN. Only one that was verified is saved. */
export function GstDialog({ client, onClose }: GstDialogProps) {
  const { save, saving } = useSave(client, onClose);
  const [stored] = useState(client);
  const [gstin, setGstin] = useState(stored.gstin ?? "");
  const [verified, setVerified] = useState<VerifiedGstin>();
  const isEmpty = gstin.trim() === "";
  const isVerified = verified?.gstin === gstin.trim().toUpperCase();

  const fields = () => ({
    gstin: isEmpty ? "" : verified?.gstin,
    ...gstFieldsFor(gstin, stored.gstin, verified?.details),
    ...(!isEmpty && { placeOfSupply: verified?.stateName, pan: stored.pan || verified?.pan }),
  });

  return (
    <EditDialog
      title={stored.gstin ? "Update GSTIN" : "Add GSTIN"}
      width={560}
      onClose={onClose}
      onSave={() => save(differences(stored, fields()), "GST details")}
      saving={saving}
      canSave={isEmpty || isVerified}
    >
      <GstinField value={gstin} onChange={setGstin} onVerified={setVerified} />
      <p className="mt-3 text-small text-subtle">
        Verify the GSTIN, then Save — its status, type, registration date and preference are stored on the
        client. Leave it empty and Save to remove the GSTIN.
      </p>
    </EditDialog>
  );
}
