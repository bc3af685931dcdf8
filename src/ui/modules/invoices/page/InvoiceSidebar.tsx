import { Activity, Eye, ReceiptIndianRupee } from "lucide-react";
import type { AuditLogEntry } from "@/contract/auditLog";
import { sumRupees } from "@/rules/invoices/money";
import { useAuditLog } from "@/ui/data/auditLog";
import { usePayments } from "@/ui/data/payments";
import { Button } from "@/ui/kit/Button";
import { formatDateTime } from "@/ui/kit/dates";
import { Icon } from "@/ui/kit/Icon";
import { formatAmount } from "@/ui/kit/numbers";
import { useShellStore } from "@/ui/navigation/shellStore";
import { QueryState } from "@/ui/records/QueryState";
import { FollowUpSection } from "./FollowUpSection";
import { LinkTaskSection, LinkUserSection } from "./LinkSections";
import { EmptyText, SidebarSection } from "./SidebarSection";

interface InvoiceSidebarProps {
  invoiceId: string;
  clientId: string;
  clientName: string;
}

/** The records that belong to a document. In a narrow window, the sidebar is below the document and has two columns. */
export const InvoiceSidebar = ({ invoiceId, clientId, clientName }: InvoiceSidebarProps) => (
  <aside
    aria-label="About this document"
    className="border-faint border-l bg-card *:not-first:border-faint *:not-first:border-t min-[1280px]:overflow-y-auto max-[1279px]:mr-1.5 max-[1279px]:mb-4 max-[1279px]:ml-4 max-[1279px]:grid max-[1279px]:shrink-0 max-[1279px]:grid-cols-2 max-[1279px]:rounded-card max-[1279px]:border max-[1279px]:shadow-card max-[1279px]:*:last:col-start-2 max-[1279px]:*:last:row-span-5 max-[1279px]:*:last:row-start-1 max-[1279px]:*:last:border-t-0 max-[1279px]:*:last:border-l"
  >
    <LinkTaskSection invoiceId={invoiceId} clientId={clientId} />
    <LinkUserSection invoiceId={invoiceId} />
    <FollowUpSection invoiceId={invoiceId} />
    <ReceiptSection invoiceId={invoiceId} />
    <div className="px-4 py-3">
      <Button
        className="w-full"
        onClick={() =>
          useShellStore
            .getState()
            .openView({ kind: "clientDetail", clientId, initialTab: "ledger" }, clientName)
        }
      >
        <Icon icon={Eye} size={14} />
        View Client Ledger
      </Button>
    </div>
    <ActivityLogSection invoiceId={invoiceId} />
  </aside>
);

function ReceiptSection({ invoiceId }: { invoiceId: string }) {
  const query = usePayments({ invoiceId });
  return (
    <SidebarSection icon={ReceiptIndianRupee} title="Receipts">
      {query.data?.length ? (
        query.data.map(({ id, documentNumber, allocations }) => (
          <button
            key={id}
            type="button"
            className="flex w-full justify-between font-mono text-primary text-small leading-6 hover:underline"
            onClick={() => useShellStore.getState().openView({ kind: "invoices" }, "Invoices")}
          >
            <span>{documentNumber}</span>
            <span>
              {/* A receipt can have two allocations to an invoice: the entered amount, and a part of its advance. */}
              {formatAmount(
                sumRupees(allocations.map((each) => (each.invoiceId === invoiceId ? each.amountApplied : 0))),
              )}
            </span>
          </button>
        ))
      ) : (
        <QueryState query={query} noun="receipts">
          <EmptyText>No Receipts found.</EmptyText>
        </QueryState>
      )}
    </SidebarSection>
  );
}

const ACTION_LABEL: Readonly<Record<string, string>> = {
  "invoice.created": "created this document",
  "invoice.updated": "updated this document",
  "invoice.convertedToInvoice": "converted the proforma to an invoice",
  "invoice.pdfDownloaded": "downloaded the PDF",
  "invoice.emailed": "emailed this document",
  "invoice.taskLinked": "linked a task",
  "invoice.taskUnlinked": "unlinked a task",
  "invoice.userLinked": "linked a team member",
  "invoice.userUnlinked": "unlinked a team member",
  "invoice.followUpCreated": "scheduled a follow-up",
  "invoice.followUpCompleted": "completed a follow-up",
  "invoice.followUpReopened": "reopened a follow-up",
  "invoice.followUpDeleted": "deleted a follow-up",
};

const actorNameOf = ({ actorUserId, actorName }: AuditLogEntry) =>
  actorUserId ? (actorName ?? "Someone") : "System";

function ActivityLogSection({ invoiceId }: { invoiceId: string }) {
  const query = useAuditLog("invoice", invoiceId);
  return (
    <SidebarSection icon={Activity} title="Activity Log">
      {query.data?.length ? (
        <ol className="grid gap-2.5 text-small">
          {query.data.map((entry) => (
            <li key={entry.id} className="wrap-anywhere">
              <strong className="font-semibold text-primary">{actorNameOf(entry)}</strong>{" "}
              {ACTION_LABEL[entry.action] ?? entry.summary ?? entry.action}
              <time dateTime={entry.occurredAt} className="block text-faint text-tiny">
                {formatDateTime(entry.occurredAt)}
              </time>
            </li>
          ))}
        </ol>
      ) : (
        <QueryState query={query} noun="activity">
          <EmptyText>No activity yet.</EmptyText>
        </QueryState>
      )}
    </SidebarSection>
  );
}
