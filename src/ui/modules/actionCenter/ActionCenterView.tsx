import type { InvoiceStatus } from "@/contract/constants/invoices";
import { useDscList } from "@/ui/data/dsc";
import { useInvoices } from "@/ui/data/invoices";
import { leadName, useLeads } from "@/ui/data/leads";
import { useLicensesList } from "@/ui/data/licenses";
import { useTasks } from "@/ui/data/tasks";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { formatDateOnly } from "@/ui/kit/dates";
import { ModuleTabs } from "@/ui/kit/ModuleTabs";
import { formatAmount } from "@/ui/kit/numbers";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useTabState } from "@/ui/navigation/useTabState";
import { ActionList, ActionRow } from "./ActionList";
import { type ActionTab, countIfLoaded } from "./actionTab";
import { Mentions } from "./Mentions";
import { useLeaveApprovals, useReimbursements } from "./requestTabs";

/** Lists the work of all modules that is waiting for the user. */
export function ActionCenterView() {
  const tabs: ActionTab[] = [
    { id: "mentions", label: "@Mentions", count: 0, content: <Mentions /> },
    useTasksInReview(),
    useLeadTasks(),
    useUnpaidInvoices(),
    useExpiredDscs(),
    useExpiredLicenses(),
    useLeaveApprovals(),
    useReimbursements(),
  ];
  const [selectedId, setSelectedId] = useTabState("tab", "review");
  const { id: activeId, content } = tabs.find(({ id }) => id === selectedId) ?? tabs[1];
  return (
    <>
      <ModuleTabs aria-label="Action Center" items={tabs} value={activeId} onValueChange={setSelectedId} />
      <ScreenBody key={activeId}>{content}</ScreenBody>
    </>
  );
}

function useTasksInReview(): ActionTab {
  const query = useTasks();
  const rows = (query.data ?? []).filter(({ status }) => status === "Sent for Review");
  return {
    id: "review",
    label: "Tasks in Review",
    count: countIfLoaded(rows, query),
    content: (
      <ActionList
        rows={rows}
        query={query}
        noun="tasks"
        emptyText={{ title: "No Tasks in Review", description: "Tasks sent for review will show up here." }}
      >
        {({ id, name, businessName, clientCode, status }) => (
          <ActionRow
            title={name}
            details={businessName || clientCode || "—"}
            view={{ kind: "taskDetail", taskId: id }}
            aside={<Badge variant="info">{status}</Badge>}
          />
        )}
      </ActionList>
    ),
  };
}

function useLeadTasks(): ActionTab {
  const query = useLeads();
  const rows = query.data ?? [];
  return {
    id: "leadTasks",
    label: "Lead Tasks",
    count: countIfLoaded(rows, query),
    content: (
      <ActionList
        rows={rows}
        query={query}
        noun="leads"
        emptyText={{ title: "No Lead Tasks Pending", description: "Tasks linked to open leads appear here." }}
      >
        {(lead) => (
          <ActionRow
            title={leadName(lead)}
            details={`${lead.stage} · ${lead.contactPersonName}`}
            view={{ kind: "leadDetail", leadId: lead.id }}
            aside={lead.source && <Badge>{lead.source}</Badge>}
          />
        )}
      </ActionList>
    ),
  };
}

const UNPAID_STATUSES: Partial<Record<InvoiceStatus, BadgeVariant>> = {
  sent: "warning",
  partially_paid: "warning",
  overdue: "danger",
};

function useUnpaidInvoices(): ActionTab {
  const query = useInvoices();
  const rows = (query.data ?? []).filter(({ status }) => status in UNPAID_STATUSES);
  return {
    id: "unpaidInvoice",
    label: "Unpaid Invoice",
    count: countIfLoaded(rows, query),
    content: (
      <ActionList
        rows={rows}
        query={query}
        noun="invoices"
        emptyText={{ title: "No Unpaid Invoices", description: "Invoices awaiting payment appear here." }}
      >
        {({ id, documentNumber, clientName, dueDate, balance, status }) => (
          <ActionRow
            title={documentNumber}
            details={`${clientName ?? "—"} · Due ${formatDateOnly(dueDate)}`}
            view={{ kind: "invoiceDoc", invoiceId: id }}
            aside={
              <>
                <span className="font-mono text-primary">{formatAmount(balance)}</span>
                {/* As wide as the longest status, so that the amounts are aligned. */}
                <span className="w-26 text-right">
                  <Badge variant={UNPAID_STATUSES[status]}>{status}</Badge>
                </span>
              </>
            }
          />
        )}
      </ActionList>
    ),
  };
}

const ExpiredBadge = ({ expiryDate }: { expiryDate: string }) => (
  <Badge variant="danger">Expired {formatDateOnly(expiryDate)}</Badge>
);

function useExpiredDscs(): ActionTab {
  const query = useDscList();
  const rows = (query.data ?? []).filter(({ status }) => status === "Expired");
  return {
    id: "expiredDsc",
    label: "Expired DSC",
    count: countIfLoaded(rows, query),
    content: (
      <ActionList
        rows={rows}
        query={query}
        noun="DSC records"
        emptyText={{
          title: "No Expired DSCs",
          description: "Digital signatures past their expiry date appear here.",
        }}
      >
        {({ id, holderName, clientName, expiryDate }) => (
          <ActionRow
            title={holderName}
            details={clientName}
            view={{ kind: "dscDetail", dscId: id }}
            aside={<ExpiredBadge expiryDate={expiryDate} />}
          />
        )}
      </ActionList>
    ),
  };
}

function useExpiredLicenses(): ActionTab {
  const query = useLicensesList();
  const rows = (query.data ?? []).filter(({ status }) => status === "Expired");
  return {
    id: "expiredLicense",
    label: "Expired License",
    count: countIfLoaded(rows, query),
    content: (
      <ActionList
        rows={rows}
        query={query}
        noun="licenses"
        emptyText={{
          title: "No Expired Licenses",
          description: "Trade licenses past their expiry date appear here.",
        }}
      >
        {({ id, licenseName, clientName, expiryDate }) => (
          <ActionRow
            title={licenseName}
            details={clientName}
            view={{ kind: "licenseDetail", licenseId: id }}
            aside={<ExpiredBadge expiryDate={expiryDate} />}
          />
        )}
      </ActionList>
    ),
  };
}
