import { BadgeIndianRupee, CircleX, Signpost } from "lucide-react";
import { type ReactNode, useState } from "react";
import { NameListEditor } from "@/ui/modules/settings/lists/NameListEditor";
import { SubPagesLayout } from "@/ui/modules/settings/SubPagesLayout";
import { LeadScoringEditor } from "./LeadScoringEditor";
import { StageListEditor } from "./StageListEditor";

const SUB_PAGES = {
  "pipeline-stages": { label: "Pipeline Stages", content: <StageListEditor field="stage" /> },
  "lead-sources": {
    label: "Lead Sources",
    content: (
      <NameListEditor setting="lead_sources" title="Lead Sources" icon={Signpost} addLabel="+ Add Source" />
    ),
  },
  "deal-types": {
    label: "Deal Types",
    content: (
      <NameListEditor
        setting="lead_deal_types"
        title="Deal Types"
        icon={BadgeIndianRupee}
        addLabel="+ Add Deal Type"
      />
    ),
  },
  "lost-reasons": {
    label: "Lost Reasons",
    content: (
      <NameListEditor
        setting="lead_lost_reasons"
        title="Lost Reasons"
        icon={CircleX}
        addLabel="+ Add Lost Reason"
      />
    ),
  },
  "lead-statuses": { label: "Lead Statuses", content: <StageListEditor field="status" /> },
  "lead-scoring": { label: "Lead Scoring", content: <LeadScoringEditor /> },
} satisfies Record<string, { label: string; content: ReactNode }>;
type PageId = keyof typeof SUB_PAGES;

const GROUPS = [
  {
    heading: "Leads",
    pages: (Object.keys(SUB_PAGES) as PageId[]).map((id) => ({ id, label: SUB_PAGES[id].label })),
  },
];

/** The lists that the lead screens use, such as stages and sources. */
export function LeadsCustomizationView() {
  const [page, setPage] = useState<PageId>("pipeline-stages");
  return (
    <SubPagesLayout groups={GROUPS} selected={page} onSelect={setPage}>
      {SUB_PAGES[page].content}
    </SubPagesLayout>
  );
}
