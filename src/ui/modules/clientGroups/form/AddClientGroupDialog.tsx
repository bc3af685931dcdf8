import { useState } from "react";
import type { ClientGroup } from "@/contract/clientGroups";
import { useClientGroupMembers, useCreateClientGroup, useUpdateClientGroup } from "@/ui/data/clientGroups";
import { OPTIONS_NOT_LOADED, withCurrent } from "@/ui/kit/fields/selectOptions";
import { formatNumber } from "@/ui/kit/numbers";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { RecordField, SelectField, TextareaField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { ClientGroupCategorySelect } from "./ClientGroupCategorySelect";
import { UngroupedClients } from "./UngroupedClients";

const groupFields = fieldsFor<"clientGroups.create" | "clientGroups.update">()({
  name: "",
  code: "",
  category: "",
  internalNotes: "",
  billToClientId: null,
});
const newGroupFields = { ...groupFields, ...fieldsFor<"clientGroups.create">()({ clientIds: [] }) };

interface AddClientGroupDialogProps {
  /** The group to edit. Without it, the dialog adds a new one. */
  editing?: ClientGroup;
  onClose: () => void;
}

export function AddClientGroupDialog({ editing, onClose }: AddClientGroupDialogProps) {
  const form = useRecordForm(newGroupFields, editing);
  const [search, setSearch] = useState("");
  const members = useClientGroupMembers(editing?.id).data;
  const create = useCreateClientGroup();
  const update = useUpdateClientGroup();

  const { save, isSaving } = useSaving(
    () =>
      editing
        ? form.update((changes) => update.mutateAsync({ id: editing.id, ...changes }))
        : create.mutateAsync(form.filledValues()),
    {
      successMessage: ({ name }) =>
        editing
          ? { title: "Client group updated", body: name }
          : { title: "Client group created", body: `${name} was added.` },
      errorTitle: editing ? "Could not update client group" : "Could not create client group",
      form,
      close: onClose,
    },
  );
  const submit = () => form.hasMissingFields({ name: "Group Name" }) || save();

  return (
    <EditDialog
      title={editing ? "Edit Client Group" : "New Client Group"}
      width={640}
      form={form}
      onSave={submit}
      isSaving={isSaving}
      saveLabel={editing ? "Save Changes" : "Create Group"}
      onClose={onClose}
    >
      <div className="grid gap-3">
        <TextField
          form={form}
          name="name"
          label="Group Name"
          required
          placeholder="e.g. Mehra Family, Sunrise Group, Kaveri Trust"
        />
        <FieldGrid>
          <TextField form={form} name="code" label="Group Code" mono capitals placeholder="e.g. MEHR" />
          <RecordField form={form} name="category" label="Category">
            {({ value, onChange }) => <ClientGroupCategorySelect value={value} onValueChange={onChange} />}
          </RecordField>
        </FieldGrid>
        <TextareaField
          form={form}
          name="internalNotes"
          label="Internal Notes"
          rows={2}
          className="[&_textarea]:resize-none"
          placeholder="Anything the team should know about this group…"
        />
        {editing ? (
          <SelectField
            form={form}
            name="billToClientId"
            label="Bill To Client"
            hint="Which member this group's invoices default to."
            placeholder="Select a member client"
            emptyOptionLabel="None"
            options={withCurrent(
              members?.map(({ id, businessName }) => ({ value: id, label: businessName })) ??
                OPTIONS_NOT_LOADED,
              editing.billToClientId,
              editing.billToClientName,
            )}
            disabled={members?.length === 0}
          />
        ) : (
          <RecordField form={form} name="clientIds" label="Link Clients (optional)">
            {({ value, onChange }) => (
              <>
                <UngroupedClients
                  search={search}
                  onSearch={setSearch}
                  selectedIds={value}
                  onSelectionChange={onChange}
                />
                {value.length > 0 && (
                  <p className="mt-1.5 text-small text-subtle">{formatNumber(value.length)} selected</p>
                )}
              </>
            )}
          </RecordField>
        )}
      </div>
    </EditDialog>
  );
}
