import { Plus, Users } from "lucide-react";
import { useMemo, useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { SectionCard } from "@/ui/kit/SectionCard";
import { SectionHeader } from "@/ui/kit/SectionHeader";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import {
  amountColumn,
  badgeColumn,
  codeColumn,
  dateColumn,
  nameColumn,
  numberColumn,
  textColumn,
} from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { FullWidthTable } from "@/ui/kit/tables/FullWidthTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { UnpagedTable } from "@/ui/kit/tables/UnpagedTable";
import { VirtualList } from "@/ui/kit/tables/VirtualList";
import { TabIdContext } from "@/ui/navigation/useTabState";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { actionsColumn } from "@/ui/records/RowActions";
import { SelectionBar, SelectionButton } from "@/ui/records/SelectionBar";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";

interface Client {
  id: string;
  name: string;
  code: string;
  entity: string;
  city?: string;
  gstin?: string;
  status: string;
  created: string;
  tasks: number;
  outstanding?: number;
}

const NAMES = [
  "Aarohan Textiles Private Limited",
  "Abhinav Sethi",
  "Bhandari & Mehta Associates",
  "Chitrakoot Agro Foods LLP",
  "Deepam Family Trust",
  "Ferozepur Instruments India Private Limited",
  "Society for the Advancement of Rural Cottage Industries, Handlooms and Allied Trades of the Konkan",
];

const createClients = (count: number): Client[] =>
  Array.from({ length: count }, (_, i) => ({
    id: `client-${i}`,
    name: NAMES[i % NAMES.length],
    code: `CL-${String(i + 1).padStart(4, "0")}`,
    entity: i % 3 ? "Private Limited Company" : "Individual",
    city: i % 4 ? "Surat" : undefined,
    gstin: i % 3 ? "24AAKCA4821M1ZK" : undefined,
    status: i % 5 === 4 ? "Inactive" : "Active",
    created: `2026-${String((i % 12) + 1).padStart(2, "0")}-14`,
    tasks: (i * 7) % 40,
    outstanding: i % 3 ? (i * 125_000.5) % 40_000_000 : undefined,
  }));

const COLUMNS: TableColumn<Client>[] = [
  nameColumn("Business Name", ({ name, code }) => (
    <TwoLineCell
      initials={name.slice(0, 2).toUpperCase()}
      avatarShape="circle"
      primary={name}
      secondary={code}
    />
  )),
  textColumn("Entity Type", ({ entity }) => entity),
  textColumn("City", ({ city }) => city, { width: 110, grows: false }),
  codeColumn("GSTIN", ({ gstin }) => gstin),
  badgeColumn(
    "Status",
    ({ status }) => status,
    ({ status }) => (status === "Active" ? "success" : "neutral"),
  ),
  dateColumn("Created", ({ created }) => created),
  numberColumn("Open Tasks", ({ tasks }) => tasks, { isSummed: true }),
  amountColumn("Outstanding", ({ outstanding }) => outstanding, { isSummed: true }),
];

const PINNED_COLUMNS = [
  codeColumn<Client>("ID", ({ code }) => code, { width: 90, pinned: true }),
  ...COLUMNS,
];

const getSearchTexts = ({ name, code }: Client) => [name, code];
const FILTERS = {
  status: { getValues: ({ status }: Client) => status, allLabel: "All statuses" },
  entity: { getValues: ({ entity }: Client) => entity, allLabel: "All entity types" },
};

function ListExample() {
  const [count, setCount] = useState(20_000);
  const data = useMemo(() => createClients(count), [count]);
  const list = useList(data, { getSearchTexts, stateKey: "gallery.list", filters: FILTERS });
  const selection = useSelection(data);
  const [opened, setOpened] = useState("none");
  const [deleted, setDeleted] = useState("none");

  const columns = [
    ...COLUMNS,
    actionsColumn<Client>(({ code }) => code, { onDelete: ({ code }) => setDeleted(code) }),
  ];

  return (
    <Example title={`A list with all its controls. Row opened last: ${opened}, deleted last: ${deleted}`}>
      <div className="flex h-160 w-full flex-col gap-3">
        <StatCardStrip
          items={[
            { label: "All clients", icon: Users, ...list.cardProps("status") },
            { label: "Active", tone: "success", ...list.cardProps("status", "Active") },
            { label: "Inactive", tone: "neutral", ...list.cardProps("status", "Inactive") },
          ]}
        />
        <ListToolbar list={list} placeholder="Search clients…">
          <SelectionBar count={selection.ids.length} onClear={selection.clear}>
            <SelectionButton variant="danger" onClick={selection.clear}>
              Delete
            </SelectionButton>
          </SelectionBar>
        </ListToolbar>
        <DataTable
          columns={columns}
          {...list.tableProps}
          {...selection.tableProps}
          fillHeight
          onRowClick={({ code }) => setOpened(code)}
        />
      </div>
      <Button onClick={() => setCount(count - 1)}>Remove a row</Button>
    </Example>
  );
}

export const Tables = () => (
  <>
    <TabIdContext value="home">
      <ListExample />
    </TabIdContext>
    <Example title="Pinned columns">
      <div className="flex h-90 w-175 flex-col">
        <DataTable
          columns={PINNED_COLUMNS}
          data={createClients(200)}
          selection={new Set(["client-1"])}
          rowHeight={50}
          fillHeight
        />
      </div>
    </Example>
    <Example title="No rows">
      <div className="w-full">
        <DataTable
          columns={COLUMNS}
          data={[]}
          emptyState={
            <EmptyState
              icon={Users}
              title="No rows"
              description="Add your first client or adjust the search to see results."
              action={
                <Button variant="primary">
                  <Icon icon={Plus} size={14} /> Add client
                </Button>
              }
            />
          }
        />
      </div>
    </Example>
    <Example title="One row, in a card">
      <SectionCard title="Group Companies" icon={Users} count={1} className="w-150">
        <DataTable columns={COLUMNS.slice(1, 4)} data={createClients(1)} />
      </SectionCard>
    </Example>
    <Example title="As wide as the screen, without a card">
      <div className="w-full bg-card py-4">
        <SectionHeader
          title="New clients"
          subtitle="Added this month"
          actions={<Button size="sm">Print</Button>}
          className="px-5 pb-3"
        />
        <FullWidthTable label="New clients" columns={COLUMNS.slice(0, 4)} rows={createClients(3)} />
      </div>
    </Example>
    <Example title="Without pagination">
      <SectionCard title="Clients" className="max-h-90 w-175 overflow-auto">
        <UnpagedTable label="Clients" columns={COLUMNS} rows={createClients(2000)} />
      </SectionCard>
    </Example>
    <Example title="A row with details, and columns with a common heading">
      <div className="w-full">
        <DataTable
          columns={COLUMNS.map((column, index) =>
            index < 2 ? column : { ...column, group: "Common heading" },
          )}
          data={createClients(3)}
          renderDetails={({ id }) => id === "client-1" && <p className="pt-3">Details of the row</p>}
        />
      </div>
    </Example>
    <Example title="Cards">
      <div className="w-full">
        <DataTable variant="cards" columns={COLUMNS} data={createClients(30)} rowHeight={76} />
      </div>
    </Example>
    <Example title="Long list">
      <div className="flex h-60 w-150 flex-col">
        <VirtualList label="Clients" rows={createClients(5000)}>
          {({ name, code }) => (
            <button type="button" className="h-10 w-full truncate px-4 text-left hover:bg-tint">
              {code} · {name}
            </button>
          )}
        </VirtualList>
      </div>
    </Example>
  </>
);
