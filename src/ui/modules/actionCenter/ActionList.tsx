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
  /** What it says when nothing waits. */
  empty: { title: string; description: string };
  children: (row: Row) => ReactNode;
}

/** What waits on the user, of one kind. */
export const ActionList = <Row extends { id: string }>({
  rows,
  query,
  noun,
  empty,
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
          <EmptyState icon={Inbox} size="lg" {...empty} />
        </QueryState>
      </div>
    )}
  </div>
);

interface ActionRowProps {
  title: string;
  details: string;
  opens: ViewDescriptor;
  /** The title of what it opens, where the row's own isn't a name. */
  opensAs?: string;
  /** At the right: a state, an amount. */
  aside?: ReactNode;
  /** At the far right: what can be decided here. */
  children?: ReactNode;
}

export const ActionRow = ({ title, details, opens, opensAs = title, aside, children }: ActionRowProps) => (
  <div className="flex h-14 items-center gap-3 pr-4 hover:bg-tint">
    <button
      type="button"
      className="flex h-full min-w-0 flex-1 items-center gap-3 pl-4 text-left focus-visible:-outline-offset-2"
      onClick={() => useShellStore.getState().openView(opens, opensAs)}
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
