import { useState } from "react";
import type { TeamGroup } from "@/contract/constants/settings";
import { changeSetting } from "@/ui/data/settings";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFromDefaults } from "@/ui/records/fieldsFor";
import { TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const groupFields = fieldsFromDefaults({ name: "", groupId: "" });

interface GroupDialogProps {
  /** The group to edit. Without it, the dialog adds a new one. */
  editing?: TeamGroup;
  onClose: () => void;
}

export function GroupDialog({ editing, onClose }: GroupDialogProps) {
  const form = useRecordForm(groupFields, editing);
  // A new group keeps its id when saving is repeated after a failure, so that it isn't added twice.
  const [id] = useState(() => editing?.id ?? crypto.randomUUID());
  const { save, isSaving } = useSaving(
    () =>
      changeSetting("group_manager_groups", (groups) =>
        editing || groups.some((group) => group.id === id)
          ? groups.map((group) =>
              group.id === id ? applyChanges(group, form.changesToSetting(group)) : group,
            )
          : [...groups, { id, ...form.filledValues() }],
      ),
    { errorTitle: "Could not save", form, close: onClose },
  );
  return (
    <EditDialog
      title={editing ? "Edit Group" : "Add Group"}
      width={420}
      onClose={onClose}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={form.values.name.trim() !== ""}
      saveLabel="Submit"
    >
      <div className="grid gap-3">
        <TextField form={form} name="name" label="Group Name" required placeholder="Group Name" />
        <TextField form={form} name="groupId" label="Group Id" placeholder="Group Id" />
      </div>
    </EditDialog>
  );
}

/** Removes the `groupId` if the user has emptied it. */
function applyChanges(group: TeamGroup, changes: Partial<TeamGroup>): TeamGroup {
  const { groupId, ...others } = { ...group, ...changes };
  return groupId ? { ...others, groupId } : others;
}
