import type { ReactNode } from "react";
import { ModuleTabs } from "@/ui/kit/ModuleTabs";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { ReimbursementPanel } from "@/ui/modules/invoices/claims/ReimbursementPanel";
import { ReceiptsPanel } from "@/ui/modules/invoices/receipts/ReceiptsPanel";
import { RecurringPanel } from "@/ui/modules/invoices/recurring/RecurringPanel";
import { SalesAnalyticsTab } from "@/ui/modules/reports/sales/SalesAnalyticsTab";
import { useTabState } from "@/ui/navigation/useTabState";
import { InvoicePanel } from "./InvoicePanel";

interface InvoicesTab {
  id: string;
  label: string;
  content: ReactNode;
}

const TABS: InvoicesTab[] = [
  { id: "proforma", label: "Proforma Invoice", content: <InvoicePanel documentType="proforma" /> },
  { id: "invoice", label: "Invoice", content: <InvoicePanel documentType="invoice" /> },
  { id: "reimbursement", label: "Reimbursement", content: <ReimbursementPanel /> },
  { id: "receipts", label: "Receipts", content: <ReceiptsPanel /> },
  { id: "recurring", label: "Recurring Invoice", content: <RecurringPanel /> },
  { id: "salesAnalytics", label: "Sales Analytics", content: <SalesAnalyticsTab /> },
];

/** The main screen of the invoices module. */
export function InvoiceListView({ initialTab = "invoice" }: { initialTab?: string }) {
  const [selectedTab, setTab] = useTabState("tab", initialTab);
  const { id: tab, content } = TABS.find(({ id }) => id === selectedTab) ?? TABS[1];
  return (
    <>
      <ModuleTabs aria-label="Invoices" items={TABS} value={tab} onValueChange={setTab} />
      {/* Both lists share a panel, so that the search and filters stay when the user switches between them. */}
      <ScreenBody key={tab === "proforma" ? "invoice" : tab}>{content}</ScreenBody>
    </>
  );
}
