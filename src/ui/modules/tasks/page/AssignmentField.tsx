import { Check, Plus, X } from "lucide-react";
import { useState } from "react";
import type { TaskFeedbackRole } from "@/contract/constants/taskFeedback";
import type { Task } from "@/contract/tasks";
import { getTaskPeople, mergeIdChanges } from "@/rules/tasks/taskPeople";
import { useUpdateTaskAssignment } from "@/ui/data/tasks";
import { useAssignableOptions, useAssignableUsers } from "@/ui/data/team";
import { Avatar } from "@/ui/kit/Avatar";
import { MultiSelect } from "@/ui/kit/fields/MultiSelect";
import { IconButton } from "@/ui/kit/IconButton";
import { RoundButton } from "@/ui/kit/RoundButton";
import { personInitials } from "@/ui/kit/text";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

interface AssignmentFieldProps {
  task: Task;
  role: TaskFeedbackRole;
  isEditing: boolean;
  onEdit: () => void;
  onClose: () => void;
}

/** The task's assignees or reviewers, with a button to change them. */
export function AssignmentField({ task, role, isEditing, onEdit, onClose }: AssignmentFieldProps) {
  const addLabel = `Add ${role.toLowerCase()}`;
  const people = getTaskPeople(task, role);

  return (
    <div className={isEditing ? "col-span-2" : "min-w-0"}>
      <dt className="flex min-h-4.5 items-center gap-1.5 text-subtle text-tiny">
        {role}
        {!isEditing && (
          <RoundButton
            icon={Plus}
            size={18}
            iconSize={11}
            title={addLabel}
            aria-label={addLabel}
            onClick={onEdit}
          />
        )}
      </dt>
      {isEditing && <AssignmentEditor task={task} role={role} onClose={onClose} />}
      {!isEditing &&
        people.map(({ id, name }) => (
          <dd key={id} className="mt-1 flex items-center gap-2 text-control text-primary">
            <Avatar size={24} initials={personInitials(name)} />
            <span className="wrap-anywhere min-w-0">{name}</span>
          </dd>
        ))}
      {!isEditing && people.length === 0 && <dd className="text-control text-fainter">—</dd>}
    </div>
  );
}

function AssignmentEditor({ task, role, onClose }: Pick<AssignmentFieldProps, "task" | "role" | "onClose">) {
  const staffQuery = useAssignableUsers();
  const updateAssignment = useUpdateTaskAssignment(task.id).mutateAsync;
  const storedIds = getTaskPeople(task, role).map(({ id }) => id);
  const [draft, setDraft] = useState<{ selectedIds: string[]; idsBefore: string[] }>();
  const applyDraft = (latestIds: readonly string[]) =>
    draft ? mergeIdChanges(draft.selectedIds, draft.idsBefore, latestIds) : [...latestIds];
  const noun = role === "Assignee" ? "assignees" : "reviewers";
  const { save, isSaving } = useSaving(
    () => updateAssignment({ role, original: storedIds, change: applyDraft }),
    {
      errorTitle: `Could not update ${noun}`,
      close: onClose,
    },
  );

  return (
    <dd className="mt-1 flex items-center gap-1">
      <QueryState query={staffQuery} noun="team members">
        <div className="min-w-0 flex-1">
          <MultiSelect
            aria-label={role}
            placeholder={`Select ${noun}`}
            values={applyDraft(storedIds)}
            onValuesChange={(selectedIds) => setDraft({ selectedIds, idsBefore: storedIds })}
            options={useAssignableOptions()}
            disabled={isSaving}
          />
        </div>
      </QueryState>
      <IconButton
        icon={Check}
        color="success"
        size="icon"
        title="Save"
        disabled={isSaving}
        onClick={() => save()}
      />
      <IconButton icon={X} size="icon" title="Cancel" disabled={isSaving} onClick={onClose} />
    </dd>
  );
}
