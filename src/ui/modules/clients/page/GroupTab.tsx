import { Network } from "lucide-react";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SectionCard } from "@/ui/kit/SectionCard";
import { nameColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";

interface GroupCompanyRow {
  id: string;
  relatedClientName: string;
  groups: readonly string[];
}

const COLUMNS: TableColumn<GroupCompanyRow>[] = [
  nameColumn("Client Name (related)", ({ relatedClientName }) => relatedClientName),
  {
    header: "Groups",
    width: 300,
    grows: true,
    cell: ({ groups }) => (
      <span className="flex gap-1">
        {groups.map((group) => (
          <Badge key={group} variant="info">
            {group}
          </Badge>
        ))}
      </span>
    ),
  },
  {
    header: "Actions",
    width: 100,
    cell: ({ relatedClientName }) => (
      <Button
        variant="link"
        size="sm"
        aria-label={`View ${relatedClientName}`}
        onClick={() => showComingSoonToast(`View group: ${relatedClientName}`)}
      >
        View
      </Button>
    ),
  },
];

/** Companies that belong to the same group as the client. Linking them isn't possible yet, so the list is empty. */
export const GroupTab = ({ groups }: { groups: readonly GroupCompanyRow[] }) => (
  <SectionCard
    icon={Network}
    hue="pink"
    title="Group Companies"
    count={groups.length}
    actions={
      <Button size="sm" variant="primary" onClick={() => showComingSoonToast("Link group")}>
        Link Group
      </Button>
    }
  >
    <DataTable
      columns={COLUMNS}
      data={groups}
      emptyState={
        <EmptyState
          icon={Network}
          hue="pink"
          title="No linked group companies"
          description="Link related entities to see them here."
        />
      }
    />
  </SectionCard>
);
