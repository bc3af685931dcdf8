import { ArrowLeftRight } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SectionCard } from "@/ui/kit/SectionCard";
import { badgeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { filesColumn } from "./filesColumn";

/** An original document that the firm has received from the client, or given to them. */
interface DocInOutEntry {
  id: string;
  documentName: string;
  personName: string;
  direction: "In" | "Out";
  date: string;
  returnDate?: string;
  status: string;
  returnable: boolean;
  remarks: string;
  fileCount: number;
}

const COLUMNS: TableColumn<DocInOutEntry>[] = [
  nameColumn("Document Name", ({ documentName }) => documentName),
  textColumn("Person Name", ({ personName }) => personName),
  badgeColumn(
    "Direction",
    ({ direction }) => (direction === "In" ? "↙ In" : "↗ Out"),
    ({ direction }) => (direction === "In" ? "success" : "warning"),
  ),
  dateColumn("Date", ({ date }) => date),
  badgeColumn(
    "Status",
    ({ status }) => status,
    () => "neutral",
  ),
  textColumn("Returnable", ({ returnable }) => (returnable ? "Yes" : "No"), { width: 100 }),
  dateColumn("Return Date", ({ returnDate }) => returnDate),
  textColumn("Remarks", ({ remarks }) => remarks),
  filesColumn(({ fileCount }) => fileCount),
];

/**
 * The register of original documents. Adding entries isn't possible yet, so it is empty. `ClientDocumentsTab` shows the
 * client's files.
 */
export const DocsTab = ({ docs }: { docs: readonly DocInOutEntry[] }) => (
  <SectionCard
    icon={ArrowLeftRight}
    hue="orange"
    title="Document In - Out"
    count={docs.length}
    actions={
      <Button size="sm" variant="primary" onClick={() => showComingSoonToast("Add document")}>
        + Add entry
      </Button>
    }
  >
    <DataTable
      columns={COLUMNS}
      data={docs}
      emptyState={
        <EmptyState
          icon={ArrowLeftRight}
          hue="orange"
          title="No document entries"
          description="Track originals received from or issued to this client."
        />
      }
    />
  </SectionCard>
);
