import { ShieldCheck } from "lucide-react";
import { filingState } from "@/rules/services/periodMatrix";
import { ClientPeriodsCard, useRecurringClientServices } from "./ClientPeriodsCard";

/** Shows for each period whether a return is due and not filed. */
export const ComplianceTab = ({ clientId }: { clientId: string }) => (
  <ClientPeriodsCard
    recurringServices={useRecurringClientServices(clientId)}
    icon={ShieldCheck}
    title="Compliance"
    rowHeading="Return"
    frequencyTone="neutral"
    noun="compliance filings"
    emptyText={{
      title: "No compliance filings tracked",
      description: "Filing status for this client will appear here once services are enabled.",
    }}
    getState={filingState}
  />
);
