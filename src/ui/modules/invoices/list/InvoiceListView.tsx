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

/** The billing desk: what was billed, what came in, and what is billed by itself. */
export function InvoiceListView({ initialTab = "invoice" }: { initialTab?: string }) {
  const [chosen, setTab] = useTabState("tab", initialTab);
  const { id: tab, content } = TABS.find(({ id }) => id === chosen) ?? TABS[1];
  return (
    <>
      <ModuleTabs aria-label="Invoices" items={TABS} value={tab} onValueChange={setTab} />
      {/* What narrows the one list of documents narrows the other: they are one panel. */}
      <ScreenBody key={tab === "proforma" ? "invoice" : tab}>{content}</ScreenBody>
    </>
  );
}
