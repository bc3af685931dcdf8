import { ChevronDown, ChevronUp, ListFilter, SquarePen } from "lucide-react";
import { Fragment, useMemo, useState } from "react";
import type { ChatConversation } from "@/contract/chat";
import { useAuthStore } from "@/ui/data/authStore";
import type { useConversations } from "@/ui/data/chat";
import { cn } from "@/ui/kit/cn";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { Icon } from "@/ui/kit/Icon";
import { moveFocusBetweenRows } from "@/ui/kit/moveFocusBetweenRows";
import { formatNumber } from "@/ui/kit/numbers";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { RoundButton } from "@/ui/kit/RoundButton";
import { VirtualRows } from "@/ui/kit/tables/VirtualRows";
import { useTabState } from "@/ui/navigation/useTabState";
import { QueryState } from "@/ui/records/QueryState";
import { useSearchText } from "@/ui/records/useSearchText";
import { ConversationRow } from "./ConversationRow";
import { byRecency, emptyText, FILTERS, type FilterId, isUnread, matchesFilter } from "./conversations";

const SECTIONS = [
  { id: "group", label: "Group chats", kind: "client_group" },
  { id: "direct", label: "Direct messages", kind: "direct" },
] as const;
const NO_CONVERSATIONS: ChatConversation[] = [];

interface ConversationListProps {
  query: ReturnType<typeof useConversations>;
  activeId: string | null;
  onSelect: (id: string) => void;
  onNewConversation: () => void;
}

/** The user's conversations, with the client groups first. */
export function ConversationList({ query, activeId, onSelect, onNewConversation }: ConversationListProps) {
  const { data: conversations = NO_CONVERSATIONS } = query;
  const userId = useAuthStore((store) => store.userId);
  const [filter, setFilter] = useTabState<FilterId>("filter", "all");
  const [search, setSearch] = useState("");
  const [collapsedSections, setCollapsedSections] = useTabState<Record<string, boolean>>(
    "collapsedSections",
    {},
  );

  const searchText = search.trim().toLowerCase();
  const visibleConversations = useMemo(
    () =>
      conversations
        .filter(
          (conversation) =>
            matchesFilter(conversation, filter) && conversation.title.toLowerCase().includes(searchText),
        )
        .sort(byRecency),
    [conversations, filter, searchText],
  );
  const sections = SECTIONS.map(({ kind, ...section }) => ({
    ...section,
    rows: visibleConversations.filter((conversation) => conversation.kind === kind),
  })).filter(({ rows }) => rows.length > 0);
  const unreadConversations = conversations.filter(isUnread);
  const unreadArchivedCount = unreadConversations.filter(({ archived }) => archived).length;

  return (
    <section
      aria-label="Conversations"
      className="flex w-95 shrink-0 flex-col border-faint border-r bg-tint max-[1200px]:w-66"
    >
      <header className="flex items-center gap-2 py-3 pr-4 pl-5 short:py-2 max-[1200px]:pr-3">
        <ToggleSwitch
          id="unread-only"
          size="sm"
          aria-label="Unread only"
          checked={filter === "unread"}
          onCheckedChange={(isOn) => setFilter(isOn ? "unread" : "all")}
        />
        <label htmlFor="unread-only" className="cursor-pointer font-medium text-secondary">
          Unread
        </label>
        {unreadConversations.length > unreadArchivedCount && (
          <CountBadge>{unreadConversations.length - unreadArchivedCount}</CountBadge>
        )}
        <RoundButton
          icon={SquarePen}
          size={34}
          className="ml-auto"
          title="New conversation"
          aria-label="New conversation"
          onClick={onNewConversation}
        />
        <FilterMenu filter={filter} unreadArchivedCount={unreadArchivedCount} onFilter={setFilter} />
      </header>
      <div className="flex pr-4 pb-1 pl-5 max-[1200px]:pr-3">
        <SearchField {...useSearchText(search, setSearch)} placeholder="Find a conversation" width={400} />
      </div>
      {/* The `key` scrolls back to the top when the search changes. Without the scroll padding, the sticky headings could
      cover a focused row. */}
      <div
        key={`${filter} ${searchText}`}
        className="isolate min-h-0 flex-1 scroll-pt-18 scroll-pb-9 overflow-y-auto"
      >
        {sections.map(({ id, label, rows }, index) => (
          <Fragment key={id}>
            <SectionHeading
              label={label}
              count={rows.length}
              isCollapsed={collapsedSections[id]}
              headingsAbove={index}
              headingsBelow={sections.length - 1 - index}
              onCollapse={(isCollapsed) => setCollapsedSections({ ...collapsedSections, [id]: isCollapsed })}
            />
            {!collapsedSections[id] && (
              <table
                aria-label={label}
                aria-rowcount={rows.length}
                onKeyDown={moveFocusBetweenRows}
                className="w-full table-fixed"
              >
                <VirtualRows rows={rows} headerRowCount={0}>
                  {(conversation) => (
                    <td className="p-0">
                      <ConversationRow
                        conversation={conversation}
                        isActive={conversation.id === activeId}
                        userId={userId}
                        onSelect={onSelect}
                      />
                    </td>
                  )}
                </VirtualRows>
              </table>
            )}
          </Fragment>
        ))}
        {visibleConversations.length === 0 && (
          <QueryState query={query} noun="conversations">
            <p role="status" className="px-5 py-8 text-center text-faint">
              {emptyText(filter, searchText !== "")}
            </p>
          </QueryState>
        )}
      </div>
    </section>
  );
}

interface SectionHeadingProps {
  label: string;
  count: number;
  isCollapsed?: boolean;
  /** How many other headings are above this one. */
  headingsAbove: number;
  /** How many other headings are below this one. */
  headingsBelow: number;
  onCollapse: (isCollapsed: boolean) => void;
}

const HEADING_HEIGHT = 36;

/** Stays visible at the top or bottom of the list, because a section may have hundreds of rows. */
const SectionHeading = ({
  label,
  count,
  isCollapsed = false,
  headingsAbove,
  headingsBelow,
  onCollapse,
}: SectionHeadingProps) => (
  <h2
    className="sticky z-1 bg-tint"
    style={{ top: headingsAbove * HEADING_HEIGHT, bottom: headingsBelow * HEADING_HEIGHT }}
  >
    <button
      type="button"
      aria-expanded={!isCollapsed}
      onClick={() => onCollapse(!isCollapsed)}
      className="flex h-9 w-full items-center gap-1.5 px-5 font-semibold text-small text-subtle -outline-offset-2 hover:text-primary"
    >
      {label}
      <span className="font-medium font-mono text-fainter text-tiny">{formatNumber(count)}</span>
      <Icon icon={isCollapsed ? ChevronDown : ChevronUp} size={14} className="ml-auto" />
    </button>
  </h2>
);

const CountBadge = ({ children }: { children: number }) => (
  <span className="rounded-full bg-search px-1.5 text-center font-mono font-semibold text-muted text-tiny">
    {children}
  </span>
);

interface FilterMenuProps {
  filter: FilterId;
  unreadArchivedCount: number;
  onFilter: (filter: FilterId) => void;
}

function FilterMenu({ filter, unreadArchivedCount, onFilter }: FilterMenuProps) {
  const menuFilters = FILTERS.filter(({ id }) => id !== "unread");
  const hasMenuFilter = filter !== "all" && filter !== "unread";
  return (
    <DropdownMenu>
      <DropdownMenuTrigger>
        <button
          type="button"
          title="Filter conversations"
          aria-label="Filter conversations"
          className="relative grid size-8.5 shrink-0 place-items-center rounded-full bg-search text-muted hover:bg-search-hover hover:text-primary"
        >
          <Icon icon={ListFilter} />
          {hasMenuFilter && <span className="absolute top-0.5 right-0.5 size-2 rounded-full bg-brand" />}
        </button>
      </DropdownMenuTrigger>
      <DropdownMenuContent>
        {menuFilters.map(({ id, label }) => (
          <DropdownMenuItem key={id} onSelect={() => onFilter(id)}>
            <span className="flex items-center justify-between gap-2">
              <span className={cn(id === filter && "font-semibold text-brand")}>{label}</span>
              {id === "archived" && unreadArchivedCount > 0 && <CountBadge>{unreadArchivedCount}</CountBadge>}
            </span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
