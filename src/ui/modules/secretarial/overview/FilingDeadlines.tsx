import { fmtD } from "@/rules/secretarial/common/dates";
import type { CompanyDue } from "@/rules/secretarial/companyFindings";
import { DUE_PILL, Pill } from "@/ui/modules/secretarial/register/Pill";
import { CardSection, EmptyText } from "./Card";

interface FilingDeadlinesProps {
  dues: readonly CompanyDue[];
  onOpenEntry: (due: CompanyDue) => void;
}

function deadlinesBadge(dues: readonly CompanyDue[]) {
  const overdue = dues.filter(({ state }) => state === "overdue").length;
  if (overdue > 0) return { text: `${overdue} overdue`, variant: "danger" } as const;
  if (dues.length > 0) return { text: `${dues.length} upcoming`, variant: "warning" } as const;
  return { text: "Clear", variant: "success" } as const;
}

function formatDaysLeft({ state, left }: CompanyDue): string {
  if (state === "overdue") return `${-left}d late`;
  return left === 0 ? "today" : `${left}d left`;
}

/** The filings that are due soon or overdue, sorted by due date. */
export const FilingDeadlines = ({ dues, onOpenEntry }: FilingDeadlinesProps) => (
  <CardSection title="Filing deadlines" badge={deadlinesBadge(dues)}>
    {dues.length === 0 && (
      <EmptyText>
        Nothing due in the next 45 days. Deadlines appear as soon as you enter trigger dates such as an
        allotment date or AGM date.
      </EmptyText>
    )}
    <ul className="max-h-85 overflow-y-auto">
      {dues.map((due) => (
        <li key={`${due.id} ${due.form} ${due.due}`}>
          <button
            type="button"
            className="grid h-12 w-full grid-cols-[84px_minmax(0,1fr)_auto] items-center border-faintest border-t px-4 text-left -outline-offset-2 hover:bg-tint"
            onClick={() => onOpenEntry(due)}
          >
            <span>
              <Pill tone={DUE_PILL[due.state]}>{formatDaysLeft(due)}</Pill>
            </span>
            <span className="min-w-0">
              <strong className="block font-mono font-semibold text-control text-primary tracking-[-0.01em]">
                {due.form}
              </strong>
              <small className="block truncate text-small text-subtle">{due.src}</small>
            </span>
            <span className="pl-4 text-small text-subtle">
              due <span className="font-mono text-secondary tracking-[-0.02em]">{fmtD(due.due)}</span>
            </span>
          </button>
        </li>
      ))}
    </ul>
  </CardSection>
);
