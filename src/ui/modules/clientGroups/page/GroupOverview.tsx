import { IndianRupee, NotebookText, SquareCheckBig, TriangleAlert, Users, Wallet } from "lucide-react";
import type { ClientGroup } from "@/contract/clientGroups";
import { amountOwed } from "@/rules/clientGroups/amountOwed";
import { useClientGroupMembers, useClientGroupStats } from "@/ui/data/clientGroups";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { formatAmount } from "@/ui/kit/numbers";
import { SectionCard } from "@/ui/kit/SectionCard";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { businessInitials, pluralize } from "@/ui/kit/text";
import { openClient } from "@/ui/modules/clients/openClient";
import { QueryState } from "@/ui/records/QueryState";

const MAX_SHOWN_MEMBERS = 5;

interface GroupOverviewProps {
  group: ClientGroup;
  /** Opens the list of all members. */
  onViewAll: () => void;
}

export function GroupOverview({ group, onViewAll }: GroupOverviewProps) {
  const { id, memberCount, billToClientName, internalNotes, isPartlySeen } = group;
  const stats = useClientGroupStats(id).data;
  const members = useClientGroupMembers(id);
  const outstanding = formatAmount(amountOwed(stats?.outstandingAmount));

  return (
    <>
      <StatCardStrip
        items={[
          { label: "Members", icon: Users, tone: "blue", value: stats?.memberCount ?? memberCount },
          { label: "Open Tasks", icon: SquareCheckBig, tone: "purple", value: stats?.openTasks ?? "—" },
          {
            label: "Overdue Tasks",
            icon: TriangleAlert,
            tone: "danger",
            value: stats?.overdueTasks ?? "—",
          },
          { label: "Outstanding", icon: IndianRupee, tone: "orange", value: outstanding },
        ]}
      />
      <div className="grid shrink-0 grid-cols-3 items-start gap-3 narrow:grid-cols-1">
        <SectionCard
          icon={Users}
          hue="blue"
          title="Members"
          className="col-span-2 narrow:col-span-1"
          actions={
            <Button size="sm" variant="ghost" onClick={onViewAll}>
              View all
            </Button>
          }
        >
          {members.data?.length ? (
            <ul>
              {members.data.slice(0, MAX_SHOWN_MEMBERS).map((client) => (
                <li key={client.id} className="border-faintest border-t">
                  <button
                    type="button"
                    onClick={() => openClient(client)}
                    className="group flex h-12 w-full items-center gap-3 px-4 text-left -outline-offset-2 hover:bg-tint"
                  >
                    <Avatar size={30} initials={businessInitials(client.businessName)} />
                    <span className="min-w-0 flex-1 truncate font-medium text-brand group-hover:underline">
                      {client.businessName}
                    </span>
                    <span className="font-mono text-faint text-small">{client.clientCode}</span>
                  </button>
                </li>
              ))}
            </ul>
          ) : (
            <QueryState query={members} noun="members">
              <p className="border-faintest border-t px-4 py-6 text-center text-faint">
                No clients linked yet.
              </p>
            </QueryState>
          )}
        </SectionCard>
        <div className="grid gap-3">
          <SectionCard icon={Wallet} hue="orange" title="Billing">
            <div className="border-faintest border-t px-4 py-3">
              <p className="font-mono font-semibold text-figure text-primary tracking-[-0.04em]">
                {outstanding}
              </p>
              {stats && (
                <p className="text-small text-subtle">
                  across {pluralize(stats.unpaidInvoiceCount ?? 0, "unpaid invoice")}
                </p>
              )}
              {(billToClientName || !isPartlySeen) && (
                <p className="mt-3 rounded-control bg-header px-3 py-2 text-secondary text-small">
                  Bill to: {billToClientName ?? "not set — edit group to choose"}
                </p>
              )}
            </div>
          </SectionCard>
          {internalNotes && (
            <SectionCard icon={NotebookText} hue="pink" title="Internal Notes">
              <p className="whitespace-pre-wrap border-faintest border-t px-4 py-3 wrap-anywhere">
                {internalNotes}
              </p>
            </SectionCard>
          )}
        </div>
      </div>
    </>
  );
}
