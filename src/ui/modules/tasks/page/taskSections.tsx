import {
  ClipboardList,
  Clock,
  Files,
  ListChecks,
  type LucideIcon,
  Mail,
  MessageSquare,
  ReceiptIndianRupee,
  ScrollText,
  Wallet,
} from "lucide-react";
import type { ReactNode } from "react";
import type { Task } from "@/contract/tasks";
import { EmptyState } from "@/ui/kit/EmptyState";
import { AuditTrailSection } from "./AuditTrailSection";
import { SummarySection } from "./SummarySection";
import { ChecklistSection } from "./sections/ChecklistSection";
import { CommentsSection } from "./sections/CommentsSection";
import { DocumentRequestSection } from "./sections/DocumentRequestSection";
import { ExpensesSection } from "./sections/ExpensesSection";
import { InvoiceSection } from "./sections/InvoiceSection";
import { TimesheetSection } from "./sections/TimesheetSection";

export interface SectionProps {
  task: Task;
  /** The time budget that the user has entered. It isn't stored, and is lost when the page closes. */
  budgetMinutes: number;
  onBudgetChange: (minutes: number) => void;
}

interface TaskSection {
  id: string;
  label: string;
  icon: LucideIcon;
  content: (props: SectionProps) => ReactNode;
}

/** The sections of a task's page, in the order of the navigation. The page opens with the first one. */
export const TASK_SECTIONS: readonly TaskSection[] = [
  {
    id: "comments",
    label: "Comments",
    icon: MessageSquare,
    content: ({ task }) => <CommentsSection task={task} />,
  },
  {
    id: "summary",
    label: "Task Summary",
    icon: ClipboardList,
    content: ({ task }) => <SummarySection task={task} />,
  },
  {
    id: "timesheet",
    label: "Timesheet",
    icon: Clock,
    content: (props) => <TimesheetSection {...props} />,
  },
  {
    id: "expenses",
    label: "Expenses",
    icon: Wallet,
    content: ({ task }) => <ExpensesSection task={task} />,
  },
  {
    id: "invoice",
    label: "Invoice",
    icon: ReceiptIndianRupee,
    content: ({ task }) => <InvoiceSection task={task} />,
  },
  {
    id: "emails",
    label: "Linked Emails",
    icon: Mail,
    content: () => <EmptyState icon={Mail} title="Linked Emails — coming soon" />,
  },
  {
    id: "checklist",
    label: "Checklist",
    icon: ListChecks,
    content: ({ task }) => <ChecklistSection task={task} />,
  },
  {
    id: "docRequest",
    label: "Document Request",
    icon: Files,
    content: ({ task }) => <DocumentRequestSection task={task} />,
  },
  {
    id: "audit",
    label: "Audit Trail",
    icon: ScrollText,
    content: ({ task }) => <AuditTrailSection taskId={task.id} />,
  },
];
