import { Pencil, Plus, Trash2, Users } from "lucide-react";
import { useMemo, useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { DataTable, type RowSelection, type TableColumn } from "@/ui/kit/DataTable";
import { formatDateOnly } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { SectionCard } from "@/ui/kit/SectionCard";
import { TwoLineCell } from "@/ui/kit/TwoLineCell";
import { TabIdContext } from "@/ui/navigation/useTabState";

interface Client {
  id: string;
  name: string;
  code: string;
  entity: string;
  city?: string;
  gstin?: string;
  status: string;
  created: string;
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

const clients = (count: number): Client[] =>
  Array.from({ length: count }, (_, i) => ({
    id: `client-${i}`,
    name: NAMES[i % NAMES.length],
    code: `CL-${String(i + 1).padStart(4, "0")}`,
    entity: i % 3 ? "Private Limited Company" : "Individual",
    city: i % 4 ? "Surat" : undefined,
    gstin: i % 3 ? "24AAKCA4821M1ZK" : undefined,
    status: i % 5 === 4 ? "Inactive" : "Active",
    created: `2026-${String((i % 12) + 1).padStart(2, "0")}-14`,
  }));

const COLUMNS: TableColumn<Client>[] = [
  {
    id: "name",
    header: "Business Name",
    cell: ({ record: { name, code } }) => (
      <TwoLineCell
        initials={name.slice(0, 2).toUpperCase()}
        avatarShape="circle"
        primary={name}
        secondary={code}
      />
    ),
  },
  { accessorKey: "entity", header: "Entity Type" },
  { accessorKey: "city", header: "City" },
  {
    accessorKey: "gstin",
    header: "GSTIN",
    cell: ({ record }) =>
      record.gstin ? (
        <span className="font-mono text-small">{record.gstin}</span>
      ) : (
        <span className="text-fainter">—</span>
      ),
  },
  {
    accessorKey: "status",
    header: "Status",
    cell: ({ record: { status } }) => (
      <Badge variant={status === "Active" ? "success" : "neutral"}>{status}</Badge>
    ),
  },
  {
    accessorKey: "created",
    header: "Created",
    cell: ({ record }) => <span className="font-mono text-small">{formatDateOnly(record.created)}</span>,
  },
  {
    id: "actions",
    header: "",
    size: 92,
    keepsClicks: true,
    cell: () => (
      <div className="flex justify-end">
        <Button variant="ghost" size="icon-sm" aria-label="Edit">
          <Icon icon={Pencil} size={14} />
        </Button>
        <Button variant="ghost" size="icon-sm" aria-label="Delete">
          <Icon icon={Trash2} size={14} color="danger" />
        </Button>
      </div>
    ),
  },
];

export function Tables() {
  const [count, setCount] = useState(5000);
  const data = useMemo(() => clients(count), [count]);
  const [selection, setSelection] = useState<RowSelection>({ "client-0": true, "client-3": true });
  const [opened, setOpened] = useState("none");

  return (
    <>
      <Example title={`Selection, 5,000 rows, scrolling inside. Row opened last: ${opened}`}>
        <div className="flex h-140 w-full flex-col">
          <DataTable
            columns={COLUMNS}
            data={data}
            getRowId={({ id }) => id}
            enableSelection
            selection={selection}
            onSelectionChange={setSelection}
            minWidth={1100}
            fillHeight
            onRowClick={({ code }) => setOpened(code)}
          />
        </div>
        <Button onClick={() => setCount(count - 1)}>Remove a row</Button>
      </Example>
      <Example title="Three pinned columns; the page outlives a reload">
        <div className="flex h-90 w-175 flex-col">
          <TabIdContext value="home">
            <DataTable
              columns={[{ accessorKey: "code", header: "ID", size: 90 }, ...COLUMNS]}
              data={data}
              enableSelection
              pinnedColumns={3}
              minWidth={1300}
              rowHeight={50}
              fillHeight
              persistKey="gallery.table"
            />
          </TabIdContext>
        </div>
      </Example>
      <Example title="Nothing to show">
        <div className="w-full">
          <DataTable
            columns={COLUMNS}
            data={[]}
            enableSelection
            minWidth={1100}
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
          <DataTable columns={COLUMNS.slice(1, 4)} data={clients(1)} />
        </SectionCard>
      </Example>
      <Example title="Cards">
        <div className="w-full">
          <DataTable
            variant="cards"
            columns={COLUMNS}
            data={clients(60)}
            enableSelection
            minWidth={900}
            rowHeight={76}
            pageSize={10}
            onRowClick={({ code }) => setOpened(code)}
          />
        </div>
      </Example>
    </>
  );
}
