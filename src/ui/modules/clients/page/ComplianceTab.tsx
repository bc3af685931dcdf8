import { ShieldCheck } from "lucide-react";
import { filingState } from "@/rules/services/periodMatrix";
import { ClientPeriodsCard, useClientPeriods } from "./ClientPeriodsCard";

/** Which returns are due by now and still open. */
export const ComplianceTab = ({ clientId }: { clientId: string }) => (
  <ClientPeriodsCard
    periods={useClientPeriods(clientId)}
    icon={ShieldCheck}
    title="Compliance"
    lead="Return"
    cadenceTone="neutral"
    what="compliance filings"
    empty={{
      title: "No compliance filings tracked",
      description: "Filing status for this client will appear here once services are enabled.",
    }}
    stateOf={filingState}
  />
);
