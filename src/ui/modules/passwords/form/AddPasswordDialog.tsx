import { useState } from "react";
import type { ClientPassword } from "@/contract/clientPasswords";
import type { PasswordMaster } from "@/contract/passwordMasters";
import { useCreateClientPassword, useUpdateClientPassword } from "@/ui/data/clientPasswords";
import { useClientDetail } from "@/ui/data/clients";
import { usePasswordMasters } from "@/ui/data/passwordMasters";
import { Button } from "@/ui/kit/Button";
import { PasswordInput } from "@/ui/kit/fields/PasswordInput";
import { Select } from "@/ui/kit/fields/Select";
import { OPTIONS_NOT_LOADED } from "@/ui/kit/fields/selectOptions";
import { ClientPicker } from "@/ui/records/ClientPicker";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { RecordField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { AddMasterDialog } from "./AddMasterDialog";

const credentialFields = fieldsFor<"clientPasswords.create" | "clientPasswords.update">()({
  masterId: "",
  link: "",
  username: "",
  password: "",
  remark: "",
});
const newPasswordFields = { ...credentialFields, ...fieldsFor<"clientPasswords.create">()({ clientId: "" }) };

interface AddPasswordDialogProps {
  /** The client of the new password. If given, the user can't select another one. */
  initialClientId?: string;
  /** The password to edit. Without it, the dialog adds a new one. */
  editing?: ClientPassword;
  onClose: () => void;
}

export function AddPasswordDialog({ initialClientId, editing, onClose }: AddPasswordDialogProps) {
  const createPassword = useCreateClientPassword();
  const updatePassword = useUpdateClientPassword();
  const { data: portals } = usePasswordMasters();
  const form = useRecordForm(newPasswordFields, editing ?? { clientId: initialClientId });
  const { values, set } = form;
  const clientDetail = useClientDetail(editing ? undefined : values.clientId).data;
  const client = editing
    ? { businessName: editing.clientName, clientCode: editing.clientCode }
    : values.clientId
      ? clientDetail
      : undefined;
  const [isAddingPortal, setIsAddingPortal] = useState(false);

  /** Shown as the only option until all portals are loaded. */
  const currentPortal = editing && [{ id: editing.masterId, name: editing.masterName }];
  /** Selects a portal and fills in its link. If the portal has no link, a link that the user has typed stays. */
  function selectPortal({ id, link }: Pick<PasswordMaster, "id" | "link">) {
    const previousPortal = portals?.find((portal) => portal.id === values.masterId);
    const isPreviousPortalLink = values.link !== "" && values.link === previousPortal?.link;
    set({ masterId: id, ...((link || isPreviousPortalLink) && { link: link ?? "" }) });
  }

  const { save, isSaving } = useSaving(
    () =>
      editing
        ? form.update((changes) => updatePassword.mutateAsync({ id: editing.id, ...changes }))
        : createPassword.mutateAsync(form.filledValues()),
    {
      successMessage: ({ masterName, clientName }) =>
        editing
          ? "Password updated"
          : { title: "Password added", body: `${masterName} saved for ${clientName}.` },
      errorTitle: "Could not save password",
      form,
      close: onClose,
    },
  );

  return (
    <EditDialog
      title={editing ? "Edit Password Entry" : "Add Password Entry"}
      subtitle="Select a client and enter credentials"
      width={640}
      onClose={onClose}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={
        values.clientId !== "" &&
        values.masterId !== "" &&
        values.username.trim() !== "" &&
        (editing !== undefined || values.password !== "")
      }
      saveLabel={editing ? "✓ Save Changes" : "✓ Save Password"}
    >
      {!initialClientId && (
        <section className="mb-4">
          <h3 className="mb-2 font-semibold text-primary">Select Client</h3>
          <ClientPicker
            client={client}
            isFixed={editing !== undefined}
            placeholder="Search by name or ID…"
            onChoose={(clientId) => set({ clientId })}
          />
        </section>
      )}
      <h3 className="mb-2 font-semibold text-primary">Credentials</h3>
      <FieldGrid>
        <RecordField form={form} name="masterId" label="Master Name" required className="col-span-2">
          {({ value }) => (
            <div className="flex items-center gap-2">
              <div className="min-w-0 flex-1">
                <Select
                  placeholder="Select master"
                  options={
                    (portals ?? currentPortal)?.map(({ id, name }) => ({ value: id, label: name })) ??
                    OPTIONS_NOT_LOADED
                  }
                  value={value}
                  onValueChange={(id) => selectPortal(portals?.find((portal) => portal.id === id) ?? { id })}
                />
              </div>
              <Button size="sm" onClick={() => setIsAddingPortal(true)}>
                + Add Master
              </Button>
            </div>
          )}
        </RecordField>
        <TextField
          form={form}
          name="link"
          label="Link"
          placeholder="Auto-populated from selected master"
          className="col-span-2"
        />
        <TextField form={form} name="username" label="Username" required autoComplete="off" />
        <RecordField
          form={form}
          name="password"
          label="Password"
          required={!editing}
          hint={editing && "Leave blank to keep the existing password."}
        >
          {({ value, onChange }) => <PasswordInput value={value} onChange={onChange} />}
        </RecordField>
        <TextField form={form} name="remark" label="Remark" className="col-span-2" />
      </FieldGrid>
      {isAddingPortal && (
        <AddMasterDialog onClose={() => setIsAddingPortal(false)} onCreated={selectPortal} />
      )}
    </EditDialog>
  );
}
