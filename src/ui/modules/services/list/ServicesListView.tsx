import { Briefcase, CircleCheck, History, Plus, Repeat, RotateCw, Timer } from "lucide-react";
import { useState } from "react";
import type { Service } from "@/contract/services";
import { serviceToExportRow } from "@/rules/services/serviceSpreadsheet";
import { refreshByKey } from "@/ui/data/api/refresh";
import { servicesHttpSource, useDeleteService, useServices } from "@/ui/data/services";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { PageActions } from "@/ui/navigation/PageActions";
import { useShellStore } from "@/ui/navigation/shellStore";
import { tabIdFor } from "@/ui/navigation/views";
import { DeleteDialog } from "@/ui/records/DeleteDialog";
import { ExportButton } from "@/ui/records/ExportButton";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { QueryState } from "@/ui/records/QueryState";
import { SelectedRecordsBar } from "@/ui/records/SelectedRecordsBar";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { ImportServicesDialog } from "./ImportServicesDialog";
import { serviceColumns } from "./serviceColumns";

/** The most frequent categories. Services of other categories are only listed under "All". */
const CATEGORY_TABS = [
  { id: "", label: "All" },
  ...["GST", "TDS/TCS", "Audit", "Advance Tax", "PF"].map((name) => ({ id: name, label: name })),
];

const getSearchTexts = ({ name }: Service) => [name];
const filters = {
  category: { getValues: ({ category }: Service) => category },
  kind: { getValues: ({ isRecurring, status }: Service) => [isRecurring && "Recurring", status] },
};

/** Services without a turnaround time count as 0 days. */
const averageTurnaroundDays = (services: readonly Service[]) =>
  Math.round(services.reduce((sum, { tatDays = 0 }) => sum + tatDays, 0) / (services.length || 1));

const { openView, closeTab } = useShellStore.getState();
function addService() {
  const view = { kind: "serviceAdd" } as const;
  const tabId = tabIdFor(view);
  // An unfinished form is opened again. If its service was already stored, saving the form would only change this
  // service, so the form is discarded.
  if (useShellStore.getState().tabState[tabId]?.created) closeTab(tabId);
  openView(view, "Add Service");
}
const editService = ({ id, name }: Service) => openView({ kind: "serviceAdd", serviceId: id }, name);
const openService = ({ id, name }: Service) => openView({ kind: "serviceDetail", serviceId: id }, name);
const openActivityLog = () =>
  openView({ kind: "activityLog", module: "Services" }, "Activity Log — Services");

/** The firm's service catalogue, on which recurring tasks and invoices are based. */
export function ServicesListView() {
  const query = useServices();
  const list = useList(query.data, { getSearchTexts, filters });
  const selection = useSelection(query.data);
  const [serviceToDelete, setServiceToDelete] = useState<Service>();
  const [isImporting, setIsImporting] = useState(false);
  const deleteService = useDeleteService();

  return (
    <ScreenBody>
      <PageActions>
        <ExportButton noun="services" records={query.data} toRow={serviceToExportRow} />
        <Button onClick={() => setIsImporting(true)}>Import</Button>
        <Button variant="primary" onClick={addService}>
          <Icon icon={Plus} size={14} />
          Add service
        </Button>
      </PageActions>

      <StatCardStrip
        items={[
          { label: "Total Services", icon: Briefcase, ...list.cardProps("kind") },
          { label: "Recurring", icon: Repeat, tone: "success", ...list.cardProps("kind", "Recurring") },
          { label: "Active", icon: CircleCheck, tone: "success", ...list.cardProps("kind", "Active") },
          {
            label: "Avg. TAT (days)",
            icon: Timer,
            tone: "neutral",
            value: query.data ? averageTurnaroundDays(query.data) : "—",
          },
        ]}
      />

      <ListToolbar
        list={list}
        placeholder="Search services…"
        startContent={
          <>
            <SegmentedTabs
              variant="pill"
              aria-label="Category"
              items={CATEGORY_TABS}
              value={list.query.chosen.category ?? ""}
              onValueChange={(category) => list.changeQuery({ chosen: { category } })}
            />
            <SelectedRecordsBar
              noun="service"
              resource="services"
              ids={selection.ids}
              onClear={selection.clear}
              setStatus={(id, status) => servicesHttpSource.updateService({ id, status })}
              deleteRecord={servicesHttpSource.deleteService}
              listName="service catalog"
            />
          </>
        }
      >
        <IconButton
          icon={RotateCw}
          variant="secondary"
          size="icon"
          title="Refresh (F5)"
          aria-label="Refresh services"
          onClick={() => refreshByKey(["services"])}
        />
        <IconButton
          icon={History}
          variant="secondary"
          size="icon"
          title="Activity log"
          onClick={openActivityLog}
        />
      </ListToolbar>

      <DataTable
        columns={serviceColumns({ onEdit: editService, onDelete: setServiceToDelete })}
        {...list.tableProps}
        {...selection.tableProps}
        onRowClick={openService}
        fillHeight
        emptyState={
          <QueryState query={query} noun="services">
            <EmptyState
              icon={Briefcase}
              title="No services match"
              description="Clear the category filter or search term."
            />
          </QueryState>
        }
      />

      {serviceToDelete && (
        <DeleteDialog
          noun="service"
          name={serviceToDelete.name}
          description={`"${serviceToDelete.name}" will be removed from the service catalog. This can't be undone.`}
          onDelete={() => deleteService.mutateAsync(serviceToDelete.id)}
          onClose={() => setServiceToDelete(undefined)}
        />
      )}
      {isImporting && <ImportServicesDialog onClose={() => setIsImporting(false)} />}
    </ScreenBody>
  );
}
