import { BadgeCheck, CircleCheck, CircleX, Clock, Plus, RotateCw, SlidersHorizontal } from "lucide-react";
import { useState } from "react";
import type { License } from "@/contract/licenses";
import { useLicensesList } from "@/ui/data/licenses";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { AddLicenseDialog } from "@/ui/modules/licenses/form/AddLicenseDialog";
import { openLicense } from "@/ui/modules/licenses/openLicense";
import { PageActions } from "@/ui/navigation/PageActions";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { useSortedByClientName } from "@/ui/records/useSortedByClientName";
import { licenseColumns } from "./licenseColumns";

const getSearchTexts = ({ licenseName, clientName, registrationNo }: License) => [
  licenseName,
  clientName,
  registrationNo,
];
const FILTERS = { status: { getValues: ({ status }: License) => status } };

/** The register of the clients' licences, registrations and certificates. */
export function LicenseListView() {
  const query = useLicensesList();
  const licenses = useSortedByClientName(query.data);
  const list = useList(licenses, { getSearchTexts, filters: FILTERS });
  const selection = useSelection(licenses);
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();

  return (
    <ScreenBody>
      <PageActions>
        <Button onClick={() => showComingSoonToast("Export licenses")}>Export</Button>
        <Button onClick={() => showComingSoonToast("Import licenses")}>Import</Button>
        <Button variant="primary" onClick={() => setIsAdding(true)}>
          <Icon icon={Plus} size={14} />
          Add license
        </Button>
      </PageActions>

      <StatCardStrip
        items={[
          { label: "Total Licenses", icon: BadgeCheck, ...list.cardProps("status") },
          { label: "Active", icon: CircleCheck, tone: "success", ...list.cardProps("status", "Active") },
          {
            label: "Expiring soon",
            icon: Clock,
            tone: "warning",
            ...list.cardProps("status", "Expiring soon"),
          },
          { label: "Expired", icon: CircleX, tone: "danger", ...list.cardProps("status", "Expired") },
        ]}
      />

      <ListToolbar list={list} placeholder="Search license, client or reg. no…">
        <IconButton
          icon={SlidersHorizontal}
          variant="secondary"
          size="icon"
          title="Filter"
          onClick={() => showComingSoonToast("Filter licenses")}
        />
        <IconButton
          icon={RotateCw}
          variant="secondary"
          size="icon"
          title="Refresh (F5)"
          aria-label="Refresh licenses"
          onClick={() => query.refetch()}
        />
      </ListToolbar>

      <DataTable
        columns={licenseColumns(({ id }) => setEditedId(id))}
        {...list.tableProps}
        {...selection.tableProps}
        onRowClick={openLicense}
        fillHeight
        emptyState={
          <QueryState query={query} noun="licenses">
            <EmptyState
              icon={BadgeCheck}
              title="No license records"
              description="Register trade licenses, registrations and certificates so renewals never get missed."
              action={
                <Button variant="primary" onClick={() => setIsAdding(true)}>
                  Add License
                </Button>
              }
            />
          </QueryState>
        }
      />

      {isAdding && <AddLicenseDialog onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={licenses?.find(({ id }) => id === editedId)} noun="license">
        {(license) => <AddLicenseDialog editing={license} onClose={() => setEditedId(undefined)} />}
      </OpenRecord>
    </ScreenBody>
  );
}
