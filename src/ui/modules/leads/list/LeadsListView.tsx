import { CircleCheck, CircleX, IndianRupee, Percent, Plus, UserPlus, Users } from "lucide-react";
import { useMemo, useState } from "react";
import type { Lead } from "@/contract/leads";
import { conversionRate, isConverted, isLost, isOpen, unconvertedDealValue } from "@/rules/leads/pipeline";
import { leadName, useLeadSettings, useLeads } from "@/ui/data/leads";
import { useEmployees, useStaffFilterOptions } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { formatAmount } from "@/ui/kit/numbers";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { compareNames, fullName } from "@/ui/kit/text";
import { useShortcut } from "@/ui/kit/useShortcut";
import { AddLeadDialog } from "@/ui/modules/leads/form/AddLeadDialog";
import { PageActions } from "@/ui/navigation/PageActions";
import { useShellStore } from "@/ui/navigation/shellStore";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { leadColumns } from "./leadColumns";

const compareLeadNames = (one: Lead, other: Lead) => compareNames(leadName(one), leadName(other));
const getSearchTexts = ({ businessName, contactPersonName }: Lead) => [businessName, contactPersonName];
/** For the cards above the list. A lead can be both converted and lost, because these depend on different fields. */
const getLeadKinds = (lead: Lead) => [
  isOpen(lead) && "Open",
  isConverted(lead) && "Converted",
  isLost(lead) && "Lost",
];

/** The staff members to whom leads are assigned. A lead contains only its assignee's id. */
function useAssignees(leads: readonly Lead[] | undefined) {
  const staff = useEmployees().data;
  return useMemo(() => {
    const staffNames = new Map(staff?.map((member) => [member.id, fullName(member)]));
    const assigneeIds = new Set(leads?.flatMap(({ assignedTo }) => assignedTo ?? []));
    return [...assigneeIds].map((id) => ({ id, name: staffNames.get(id) ?? "Someone" }));
  }, [leads, staff]);
}

function useLeadFilters(leads: readonly Lead[] | undefined) {
  const { pipelineStages, sources } = useLeadSettings();
  const assigneeOptions = useStaffFilterOptions(useAssignees(leads));
  return useMemo(
    () => ({
      kind: { getValues: getLeadKinds },
      stage: {
        getValues: ({ stage }: Lead) => stage,
        allLabel: "All stages",
        options: optionsFromNames(pipelineStages.map(({ label }) => label)),
      },
      source: {
        getValues: ({ source }: Lead) => source,
        allLabel: "All sources",
        options: optionsFromNames(sources),
      },
      assignee: {
        getValues: ({ assignedTo }: Lead) => assignedTo,
        allLabel: "Anyone",
        options: assigneeOptions,
      },
    }),
    [pipelineStages, sources, assigneeOptions],
  );
}

const openLead = (lead: Lead) =>
  useShellStore.getState().openView({ kind: "leadDetail", leadId: lead.id }, leadName(lead));

/** The list of leads: people and companies that may become clients of the firm. */
export function LeadsListView() {
  const query = useLeads();
  const leads = useMemo(() => query.data?.toSorted(compareLeadNames), [query.data]);
  const list = useList(leads, { getSearchTexts, filters: useLeadFilters(leads) });
  const selection = useSelection(leads);
  const [isAdding, setIsAdding] = useState(false);
  const statistics = useMemo(
    () => leads && { dealValue: unconvertedDealValue(leads), conversionRate: conversionRate(leads) },
    [leads],
  );

  useShortcut("l", () => setIsAdding(true));

  const addButton = (
    <Button variant="primary" title="Add lead (Ctrl Shift L)" onClick={() => setIsAdding(true)}>
      <Icon icon={Plus} size={14} />
      Add lead
    </Button>
  );

  return (
    <ScreenBody>
      <PageActions>
        <Button onClick={() => showComingSoonToast("Export leads")}>Export</Button>
        <Button onClick={() => showComingSoonToast("Import leads")}>Import</Button>
        {addButton}
      </PageActions>

      <StatCardStrip
        items={[
          { label: "Open", icon: UserPlus, ...list.cardProps("kind", "Open") },
          { label: "Converted", icon: CircleCheck, tone: "success", ...list.cardProps("kind", "Converted") },
          { label: "Lost", icon: CircleX, tone: "danger", ...list.cardProps("kind", "Lost") },
          { label: "Total leads", icon: Users, tone: "neutral", ...list.cardProps("kind") },
          {
            label: "Not Yet Converted Deal Value",
            icon: IndianRupee,
            tone: "warning",
            value: formatAmount(statistics?.dealValue || undefined),
          },
          { label: "Conversion Rate", icon: Percent, value: statistics?.conversionRate ?? "—" },
        ]}
      />

      <ListToolbar list={list} placeholder="Search leads…" />

      <DataTable
        columns={leadColumns}
        {...list.tableProps}
        {...selection.tableProps}
        onRowClick={openLead}
        fillHeight
        emptyState={
          <QueryState query={query} noun="leads">
            <EmptyState
              icon={UserPlus}
              title="No rows"
              description="Add your first lead or adjust the search and filters to see results."
              action={addButton}
            />
          </QueryState>
        }
      />
      {isAdding && <AddLeadDialog onClose={() => setIsAdding(false)} />}
    </ScreenBody>
  );
}
