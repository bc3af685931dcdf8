import { fmtD } from "@/rules/secretarial/common/dates";
import type { DueItem } from "@/rules/secretarial/common/model";
import { DUE_PILL, Pill } from "./Pill";
import { SectionLabel } from "./SectionLabel";

const STATE_TEXT: Record<DueItem["state"], (due: DueItem) => string> = {
  done: ({ doneOn }) => `Done ${fmtD(doneOn)}`,
  late: ({ doneOn }) => `Done late ${fmtD(doneOn)}`,
  overdue: ({ left }) => `${-left}d overdue`,
  soon: ({ left }) => `${left}d left`,
  open: ({ left }) => `${left}d left`,
};

/** The deadlines that follow from an entry, with their status. */
export const FilingTimeline = ({ dues }: { dues: readonly DueItem[] }) =>
  dues.length > 0 && (
    <>
      <SectionLabel>Filing timeline</SectionLabel>
      <ul className="border-faint border-t">
        {dues.map((due) => (
          <li
            key={`${due.form} ${due.due}`}
            className="flex h-9 items-center justify-between border-faint border-b"
          >
            <span>
              <strong className="font-mono font-semibold text-control text-primary">{due.form}</strong> due{" "}
              {fmtD(due.due)}
            </span>
            <Pill tone={DUE_PILL[due.state]}>{STATE_TEXT[due.state](due)}</Pill>
          </li>
        ))}
      </ul>
    </>
  );
