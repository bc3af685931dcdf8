import { Plus, Repeat, Trash2, Zap } from "lucide-react";
import { useState } from "react";
import { recurringInvoiceFrequencies } from "@/contract/constants/recurringInvoiceTemplates";
import type { RecurringInvoiceTemplate } from "@/contract/recurringInvoiceTemplates";
import { useClientNames } from "@/ui/data/clients";
import {
  useDeleteRecurringInvoiceTemplate,
  useGenerateRecurringInvoiceNow,
  useRecurringInvoiceTemplates,
} from "@/ui/data/recurringInvoiceTemplates";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { badgeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { PageActions } from "@/ui/navigation/PageActions";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { FREQUENCY_LABEL } from "./frequencyLabels";
import { RecurringInvoiceTemplateDialog } from "./RecurringInvoiceTemplateDialog";

/** Templates from which invoices are created automatically, for example each month. */
export function RecurringPanel() {
  const query = useRecurringInvoiceTemplates();
  const templates = query.data ?? [];
  const clientNames = useClientNames();
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();
  const openAddDialog = () => setIsAdding(true);

  const generation = useSaving(useGenerateRecurringInvoiceNow().mutateAsync, {
    successMessage: ({ documentNumber }) => `Generated ${documentNumber}`,
    errorTitle: "Could not generate invoice",
  });
  const removal = useSaving(useDeleteRecurringInvoiceTemplate().mutateAsync, {
    errorTitle: "Could not delete template",
  });

  const columns: TableColumn<RecurringInvoiceTemplate>[] = [
    nameColumn("Client", ({ clientId }) => clientNames?.get(clientId)),
    textColumn("Frequency", ({ frequency }) => FREQUENCY_LABEL[frequency], { width: 120 }),
    dateColumn("Next Run Date", ({ nextRunDate }) => nextRunDate, { width: 140 }),
    badgeColumn(
      "Status",
      ({ active }) => (active ? "Active" : "Inactive"),
      ({ active }) => (active ? "success" : "neutral"),
    ),
    {
      header: "",
      width: 190,
      blocksRowClick: true,
      cell: ({ id }) => (
        <div className="flex justify-end gap-1">
          <Button size="sm" disabled={generation.isSaving} onClick={() => generation.save(id)}>
            <Icon icon={Zap} size={13} />
            Generate Now
          </Button>
          <IconButton
            icon={Trash2}
            color="danger"
            title="Delete template"
            disabled={removal.isSaving}
            onClick={() => removal.save(id)}
          />
        </div>
      ),
    },
  ];

  return (
    <>
      <PageActions>
        <Button variant="primary" onClick={openAddDialog}>
          <Icon icon={Plus} size={14} />
          Add
        </Button>
      </PageActions>

      <StatCardStrip
        items={[
          { label: "All Templates", value: query.data?.length ?? "—", icon: Repeat },
          ...recurringInvoiceFrequencies.map((cardFrequency) => ({
            label: FREQUENCY_LABEL[cardFrequency],
            value: query.data?.filter(({ frequency }) => frequency === cardFrequency).length ?? "—",
          })),
        ]}
      />

      <DataTable
        columns={columns}
        data={templates}
        onRowClick={({ id }) => setEditedId(id)}
        fillHeight
        emptyState={
          <QueryState query={query} noun="recurring invoices">
            <EmptyState
              icon={Repeat}
              title="No recurring invoice templates yet"
              description="Create a template to automatically generate invoices on a schedule."
              action={
                <Button variant="primary" onClick={openAddDialog}>
                  + Add Template
                </Button>
              }
            />
          </QueryState>
        }
      />

      {isAdding && <RecurringInvoiceTemplateDialog onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={templates.find(({ id }) => id === editedId)} noun="template">
        {(template) => (
          <RecurringInvoiceTemplateDialog editing={template} onClose={() => setEditedId(undefined)} />
        )}
      </OpenRecord>
    </>
  );
}
