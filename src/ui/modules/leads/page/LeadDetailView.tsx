import { ListChecks, ReceiptText } from "lucide-react";
import type { ReactNode } from "react";
import type { Lead } from "@/contract/leads";
import { useLead } from "@/ui/data/leads";
import { EmptyState } from "@/ui/kit/EmptyState";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { useTabState } from "@/ui/navigation/useTabState";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { LeadActivity } from "./LeadActivity";
import { LeadHeader } from "./LeadHeader";
import { LeadInfoCard } from "./LeadInfoCard";

interface LeadTab {
  id: string;
  label: string;
  content: (lead: Lead) => ReactNode;
}

const TABS: LeadTab[] = [
  {
    id: "notes",
    label: "Detail Notes",
    content: (lead) => (
      <div className="grid min-h-80 flex-1 grid-cols-[656px_minmax(0,1fr)] gap-4 max-[1279px]:grid-cols-[320px_minmax(0,1fr)]">
        <LeadInfoCard lead={lead} />
        <LeadActivity leadId={lead.id} />
      </div>
    ),
  },
  {
    id: "quotation",
    label: "Quotation",
    content: () => (
      <EmptyState
        icon={ReceiptText}
        title="Coming soon"
        description="Quotations for leads aren't built yet — flagging it here rather than showing fake data."
      />
    ),
  },
  {
    id: "tasks",
    label: "Lead Tasks",
    content: () => (
      <EmptyState
        icon={ListChecks}
        title="Coming soon"
        description="Lead follow-up tasks aren't built yet — flagging it here rather than showing fake data."
      />
    ),
  },
];

export function LeadDetailView({ leadId }: { leadId: string }) {
  const query = useLead(leadId);
  const [selectedTab, setTab] = useTabState("tab", "notes");
  const { id: tab, content } = TABS.find(({ id }) => id === selectedTab) ?? TABS[0];
  return (
    <LoadedRecord query={query} noun="lead">
      {(lead) => (
        <>
          <LeadHeader lead={lead}>
            <SegmentedTabs aria-label="Lead" items={TABS} value={tab} onValueChange={setTab} />
          </LeadHeader>
          <ScreenBody key={tab}>{content(lead)}</ScreenBody>
        </>
      )}
    </LoadedRecord>
  );
}
