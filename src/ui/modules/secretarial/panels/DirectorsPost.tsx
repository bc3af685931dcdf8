import { fmtD } from "@/rules/secretarial/common/dates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { directorsNow, KMP_ONLY } from "@/rules/secretarial/registers/directorsNow";
import { Note, PageSection } from "./PageSection";
import { SimpleTable } from "./SimpleTable";

/** The directors and key managerial personnel (KMP) in office today, according to the register's entries. */
export function DirectorsPost({ ctx }: { ctx: RulesContext }) {
  const inOffice = directorsNow(ctx).filter(({ ceased }) => !ceased);
  return (
    <PageSection title="Directors and KMP as on date">
      {inOffice.length > 0 ? (
        <SimpleTable
          label="Directors and KMP as on date"
          rows={inOffice}
          columns={[
            {
              header: "Name",
              cell: ({ name }) => <b className="font-semibold text-primary">{str(name)}</b>,
            },
            { header: "DIN / PAN", mono: true, cell: ({ din }) => str(din) },
            {
              header: "Designation",
              cell: ({ designation }) =>
                `${str(designation)}${KMP_ONLY.includes(str(designation)) ? " (KMP)" : ""}`,
            },
            { header: "Category", cell: ({ cat1 }) => str(cat1) },
            { header: "Executive status", cell: ({ cat2 }) => str(cat2) },
            { header: "Appointed", mono: true, cell: ({ appointed }) => fmtD(appointed) },
            { header: "Last change", mono: true, cell: ({ changedKey }) => fmtD(changedKey) },
          ]}
        />
      ) : (
        <Note>
          {ctx.all("directors").length > 0
            ? "No director or KMP is currently in office; all recorded appointments have ceased."
            : "Built automatically from the event log above once an appointment is recorded."}
        </Note>
      )}
    </PageSection>
  );
}
