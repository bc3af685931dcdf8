import {
  Building2,
  CircleCheck,
  CircleX,
  Clock,
  FilePen,
  Plus,
  RotateCw,
  SlidersHorizontal,
  User,
} from "lucide-react";
import { useState } from "react";
import { dscTypes } from "@/contract/constants/dsc";
import type { Dsc } from "@/contract/dsc";
import { useDscList } from "@/ui/data/dsc";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { AddDscDialog } from "@/ui/modules/dsc/form/AddDscDialog";
import { openDsc } from "@/ui/modules/dsc/openDsc";
import { PageActions } from "@/ui/navigation/PageActions";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { useSortedByClientName } from "@/ui/records/useSortedByClientName";
import { dscRegisterColumns } from "./dscColumns";

const getSearchTexts = ({ displayId, holderName, clientName }: Dsc) => [displayId, holderName, clientName];
const FILTERS = {
  status: { getValues: ({ status }: Dsc) => status },
  type: { getValues: ({ dscType }: Dsc) => dscType },
};
const NO_FILTERS = { status: "", type: "" };

/** The register of digital signature certificates (DSCs) that the firm keeps for its clients. */
export function DscListView() {
  const query = useDscList();
  const dscs = useSortedByClientName(query.data);
  const list = useList(dscs, { getSearchTexts, filters: FILTERS });
  const { chosen } = list.query;
  const [isPanelOpen, setIsPanelOpen] = useState(false);
  const selection = useSelection(dscs);
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();

  const addButton = (
    <Button variant="primary" onClick={() => setIsAdding(true)}>
      <Icon icon={Plus} size={14} />
      Add DSC
    </Button>
  );

  return (
    <ScreenBody>
      <PageActions>
        <Button onClick={() => showComingSoonToast("Export DSCs")}>Export</Button>
        <Button onClick={() => showComingSoonToast("Import DSCs")}>Import</Button>
        {addButton}
      </PageActions>

      <StatCardStrip
        items={[
          {
            label: "Total DSCs",
            icon: FilePen,
            ...list.cardProps("status"),
            active: !chosen.status && !chosen.type,
            onClick: () => list.changeQuery({ chosen: NO_FILTERS }),
          },
          { label: "Active", icon: CircleCheck, tone: "success", ...list.cardProps("status", "Active") },
          {
            label: "Expiring soon",
            icon: Clock,
            tone: "warning",
            ...list.cardProps("status", "Expiring soon"),
          },
          { label: "Expired", icon: CircleX, tone: "danger", ...list.cardProps("status", "Expired") },
          { label: "Client DSCs", icon: User, tone: "neutral", ...list.cardProps("type", "Client DSC") },
          {
            label: "Org DSCs",
            icon: Building2,
            tone: "neutral",
            ...list.cardProps("type", "Organisational DSC"),
          },
        ]}
      />

      <ListToolbar list={list} placeholder="Search DSC, holder or client…">
        <IconButton
          icon={SlidersHorizontal}
          variant={isPanelOpen ? "tinted" : "secondary"}
          size="icon"
          title="Filter"
          aria-expanded={isPanelOpen}
          onClick={() => setIsPanelOpen(!isPanelOpen)}
        />
        <IconButton
          icon={RotateCw}
          variant="secondary"
          size="icon"
          title="Refresh (F5)"
          aria-label="Refresh DSCs"
          onClick={() => query.refetch()}
        />
        {isPanelOpen && (
          <div className="flex items-center gap-2 border-subtle border-l pl-3">
            <div className="w-50">
              <Select
                aria-label="DSC type"
                options={[{ value: "", label: "All DSC types" }, ...optionsFromNames(dscTypes)]}
                value={chosen.type ?? ""}
                onValueChange={(type) => list.changeQuery({ chosen: { type } })}
              />
            </div>
            <Button
              variant="ghost"
              onClick={() => {
                list.changeQuery({ chosen: NO_FILTERS });
                setIsPanelOpen(false);
              }}
            >
              Clear
            </Button>
          </div>
        )}
      </ListToolbar>

      <DataTable
        columns={dscRegisterColumns(({ id }) => setEditedId(id))}
        {...list.tableProps}
        {...selection.tableProps}
        onRowClick={openDsc}
        fillHeight
        emptyState={
          <QueryState query={query} noun="DSC records">
            <EmptyState
              icon={FilePen}
              title="No DSC records"
              description="Register the digital signature tokens your firm holds so expiry, custody and passwords stay tracked."
              action={addButton}
            />
          </QueryState>
        }
      />

      {isAdding && <AddDscDialog onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={dscs?.find(({ id }) => id === editedId)} noun="DSC">
        {(dsc) => <AddDscDialog editing={dsc} onClose={() => setEditedId(undefined)} />}
      </OpenRecord>
    </ScreenBody>
  );
}
