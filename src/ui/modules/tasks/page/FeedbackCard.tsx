import { Pencil, Star } from "lucide-react";
import { useState } from "react";
import { type TaskFeedbackRole, taskFeedbackRoles } from "@/contract/constants/taskFeedback";
import type { TaskFeedback } from "@/contract/taskFeedback";
import type { Task } from "@/contract/tasks";
import { getTaskPeople } from "@/rules/tasks/taskPeople";
import { usePermissions } from "@/ui/data/authStore";
import { useTaskFeedback } from "@/ui/data/taskFeedback";
import { Badge } from "@/ui/kit/Badge";
import { IconButton } from "@/ui/kit/IconButton";
import { SectionCard } from "@/ui/kit/SectionCard";
import { nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { UnpagedTable } from "@/ui/kit/tables/UnpagedTable";
import { personInitials } from "@/ui/kit/text";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { FeedbackDialog } from "./FeedbackDialog";
import { StarRating } from "./StarRating";

/** A person's role in the task, with the feedback for it. */
export interface FeedbackRow {
  id: string;
  employeeId: string;
  name: string;
  role: TaskFeedbackRole;
  feedback?: TaskFeedback;
}

const createRows = (task: Task, allFeedback: readonly TaskFeedback[]): FeedbackRow[] =>
  taskFeedbackRoles.flatMap((role) =>
    getTaskPeople(task, role).map(({ id, name }) => ({
      id: `${role} ${id}`,
      employeeId: id,
      name,
      role,
      feedback: allFeedback.find((each) => each.employeeId === id && each.role === role),
    })),
  );

/** The feedback for the assignees and reviewers. A person with both roles has two rows. */
export function FeedbackCard({ task }: { task: Task }) {
  const query = useTaskFeedback(task.id);
  const rows = createRows(task, query.data ?? []);
  const [editedId, setEditedId] = useState<string>();
  const columns = createColumns(setEditedId, usePermissions().isForbiddenSelfApproval);

  return (
    <SectionCard icon={Star} hue="amber" title="Feedback">
      {rows.length > 0 ? (
        <QueryState query={query} noun="the feedback">
          <div className="border-faint border-t">
            <UnpagedTable label="Feedback" columns={columns} rows={rows} />
          </div>
        </QueryState>
      ) : (
        <p className="border-faint border-t px-4 py-6 text-center text-faint">
          No employees assigned to this task yet.
        </p>
      )}
      <OpenRecord key={editedId} record={rows.find(({ id }) => id === editedId)} noun="person">
        {(row) => <FeedbackDialog taskId={task.id} row={row} onClose={() => setEditedId(undefined)} />}
      </OpenRecord>
    </SectionCard>
  );
}

const createColumns = (
  onEdit: (id: string) => void,
  isForbiddenSelfApproval: (employeeId: string) => boolean,
): TableColumn<FeedbackRow>[] => [
  nameColumn(
    "Employee",
    ({ name }) => <TwoLineCell initials={personInitials(name)} avatarShape="circle" primary={name} />,
    { width: 180 },
  ),
  {
    header: "Role",
    width: 150,
    cell: ({ role }) => (
      <span className="flex items-center gap-2">
        Primary <Badge variant="info">{role}</Badge>
      </span>
    ),
  },
  { header: "Rating", width: 130, cell: ({ feedback }) => <StarRating rating={feedback?.rating ?? 0} /> },
  textColumn("Feedback", ({ feedback }) => feedback?.feedback || "-", { width: 200 }),
  {
    header: "Actions",
    width: 80,
    cell: ({ id, name, employeeId }) => (
      <IconButton
        icon={Pencil}
        title={isForbiddenSelfApproval(employeeId) ? "You can't rate yourself" : "Edit"}
        disabled={isForbiddenSelfApproval(employeeId)}
        aria-label={`Edit the feedback for ${name}`}
        onClick={() => onEdit(id)}
      />
    ),
  },
];
