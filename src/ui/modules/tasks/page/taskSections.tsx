import { type LucideIcon, Mail, ReceiptIndianRupee, ScrollText } from "lucide-react";
import type { ReactNode } from "react";
import type { Task } from "@/contract/tasks";
import { EmptyState } from "@/ui/kit/EmptyState";
import { AuditTrailSection } from "./AuditTrailSection";

export interface SectionProps {
  task: Task;
  /** What the work may take. It is the page's own: nobody stores it. */
  budgetMinutes: number;
  onBudgetChange: (minutes: number) => void;
}

interface TaskSection {
  id: string;
  label: string;
  icon: LucideIcon;
  content: (props: SectionProps) => ReactNode;
}

/** What one does on a task's page, in the order of its navigation. The page opens on the first. */
export const TASK_SECTIONS: readonly TaskSection[] = [
  {
    id: "invoice",
    label: "Invoice",
    icon: ReceiptIndianRupee,
    content: () => (
      <EmptyState
        icon={ReceiptIndianRupee}
        hue="green"
        title="Invoices come with billing"
        description="What this task earns and the invoices that bill it will stand here."
      />
    ),
  },
  {
    id: "emails",
    label: "Linked Emails",
    icon: Mail,
    content: () => <EmptyState icon={Mail} title="Linked Emails — coming soon" />,
  },
  {
    id: "audit",
    label: "Audit Trail",
    icon: ScrollText,
    content: ({ task }) => <AuditTrailSection taskId={task.id} />,
  },
];
