import { Inbox } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SingleLineName } from "@/ui/kit/SingleLineName";
import { VirtualList } from "@/ui/kit/tables/VirtualList";
import { useShellStore } from "@/ui/navigation/shellStore";
import type { ViewDescriptor } from "@/ui/navigation/views";
import { QueryState } from "@/ui/records/QueryState";

interface ActionListProps<Row> extends Pick<ComponentProps<typeof QueryState>, "query" | "noun"> {
  rows: readonly Row[];
  emptyText: { title: string; description: string };
  children: (row: Row) => ReactNode;
}

export const ActionList = <Row extends { id: string }>({
  rows,
  query,
  noun,
  emptyText,
  children,
}: ActionListProps<Row>) => (
  <div className="flex min-h-60 flex-1 flex-col overflow-hidden rounded-card border border-faint bg-card shadow-card short:min-h-50">
    {rows.length > 0 ? (
      <VirtualList label={noun} rows={rows}>
        {children}
      </VirtualList>
    ) : (
      <div className="m-auto">
        <QueryState query={query} noun={noun}>
          <EmptyState icon={Inbox} size="lg" {...emptyText} />
        </QueryState>
      </div>
    )}
  </div>
);

interface ActionRowProps {
  title: string;
  details: string;
  view: ViewDescriptor;
  /** The title of the tab that a click on the row opens. By default, it is the row's title. */
  viewTitle?: string;
  /** Shown at the right, such as a status or an amount. */
  aside?: ReactNode;
  /** Buttons at the far right, such as "Approve". */
  children?: ReactNode;
}

export const ActionRow = ({ title, details, view, viewTitle = title, aside, children }: ActionRowProps) => (
  <div className="flex h-14 items-center gap-3 pr-4 hover:bg-tint">
    <button
      type="button"
      className="flex h-full min-w-0 flex-1 items-center gap-3 pl-4 text-left focus-visible:-outline-offset-2"
      onClick={() => useShellStore.getState().openView(view, viewTitle)}
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold text-primary">
          <SingleLineName name={title} />
        </span>
        <span className="block truncate text-small text-subtle">{details}</span>
      </span>
      {aside}
    </button>
    {children}
  </div>
);
