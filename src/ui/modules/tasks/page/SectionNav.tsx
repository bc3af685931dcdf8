import { EllipsisVertical } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import type { Task } from "@/contract/tasks";
import { findTaskInvoices } from "@/rules/tasks/taskInvoices";
import { formatHms, logDurationMinutes } from "@/rules/timesheet/loggedTime";
import { useInvoices } from "@/ui/data/invoices";
import { useTaskChecklistItems } from "@/ui/data/taskChecklistItems";
import { useTaskComments } from "@/ui/data/taskComments";
import { useTaskExpenses } from "@/ui/data/taskExpenses";
import { useTaskTimesheetLogs } from "@/ui/data/timesheet";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { TASK_SECTIONS } from "./taskSections";

interface SectionNavProps {
  task: Task;
  budgetMinutes: number;
  /** The id of the section that is shown. */
  value: string;
  onChange: (section: (typeof TASK_SECTIONS)[number]) => void;
}

/** The navigation between the page's sections. In a narrow window, it only shows their icons. */
export function SectionNav({ task, budgetMinutes, value, onChange }: SectionNavProps) {
  const { counts, actualMinutes } = useSectionCounts(task);
  return (
    <nav
      aria-label="Sections"
      className="overflow-y-auto p-3 max-[1200px]:p-2 max-[1200px]:[scrollbar-width:none]"
    >
      {TASK_SECTIONS.map((section) => (
        <button
          key={section.id}
          type="button"
          title={section.label}
          aria-current={section.id === value || undefined}
          onClick={() => onChange(section)}
          className={cn(
            "relative flex min-h-9 w-full items-center gap-2.5 rounded-control px-2.5 py-1.5 text-left -outline-offset-2 max-[1200px]:justify-center",
            section.id === value ? "bg-brand-tint font-semibold text-brand" : "text-muted hover:bg-search",
          )}
        >
          <Icon icon={section.icon} />
          <span className="flex min-w-0 flex-1 items-center justify-between max-[1200px]:sr-only">
            <span>
              {section.label}
              {section.id === "timesheet" && (
                <small className="block font-normal text-faint text-tiny">
                  Budget {formatHms(budgetMinutes)} · Actual{" "}
                  {actualMinutes === undefined ? "—" : formatHms(actualMinutes)}
                </small>
              )}
            </span>
            {counts[section.id]}
          </span>
        </button>
      ))}
      <SubTasksRow />
    </nav>
  );
}

/** What the navigation shows beside the sections' names. Sections whose data hasn't loaded have no count. */
function useSectionCounts(task: Task) {
  const { id: taskId, clientId } = task;
  const invoices = useInvoices({ clientId }).data;
  const comments = useTaskComments(taskId).data;
  const expenses = useTaskExpenses(taskId).data;
  const checklist = useTaskChecklistItems(taskId).data;
  const logs = useTaskTimesheetLogs(taskId).data;
  const completedItems = checklist?.filter(({ completed }) => completed);
  const counts: Record<string, ReactNode> = {
    comments: !!comments?.length && <Badge variant="info">{comments.length}</Badge>,
    expenses: expenses && <Badge>{expenses.items.length}</Badge>,
    invoice: invoices && <Badge>{findTaskInvoices(task, invoices).length}</Badge>,
    emails: <Badge>0</Badge>,
    checklist: checklist && (
      <Badge>
        {completedItems?.length}/{checklist.length}
      </Badge>
    ),
  };
  return { counts, actualMinutes: logs?.reduce((sum, log) => sum + logDurationMinutes(log), 0) };
}

function SubTasksRow() {
  const id = useId();
  const [isChecked, setIsChecked] = useState(false);
  return (
    <div className="mt-2 flex items-center gap-2 border-faint border-t pt-2 pr-1 pl-2.5 max-[1200px]:flex-col max-[1200px]:px-0">
      <Checkbox id={id} checked={isChecked} onCheckedChange={setIsChecked} title="Sub Tasks" />
      <label htmlFor={id} className="flex-1 pl-0.5 text-muted max-[1200px]:sr-only">
        Sub Tasks
      </label>
      <Badge variant="info">0</Badge>
      <IconButton
        icon={EllipsisVertical}
        title="More"
        aria-label="More about sub tasks"
        onClick={() => showComingSoonToast("Sub Tasks")}
      />
    </div>
  );
}
