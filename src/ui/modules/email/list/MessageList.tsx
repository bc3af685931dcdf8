import { RefreshCw } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import type { EmailMessage } from "@/contract/emailMessages";
import type { useEmailMessages } from "@/ui/data/email";
import { cn } from "@/ui/kit/cn";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Icon } from "@/ui/kit/Icon";
import { moveFocusBetweenRows } from "@/ui/kit/moveFocusBetweenRows";
import { RoundButton } from "@/ui/kit/RoundButton";
import { startOfMinute, useClockValue } from "@/ui/kit/useClockValue";
import type { MarkMessage } from "@/ui/modules/email/messageMarkButtons";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { useSearchText } from "@/ui/records/useSearchText";
import { FOLDER_META, type SidebarFolder } from "./folders";
import { matchesQuickFilter, QUICK_FILTERS, type QuickFilter, removeDuplicates } from "./listedMessages";
import { MessageRow } from "./MessageRow";
import { TrashBar } from "./TrashBar";

/** The next page loads when the user has scrolled this close to the end of the list. */
const LOAD_MORE_DISTANCE_PX = 120;

interface MessageListProps {
  folder: SidebarFolder;
  query: ReturnType<typeof useEmailMessages>;
  /** Messages that the user has moved or deleted. The loaded list still contains them for some seconds. */
  movedIds: ReadonlySet<string>;
  search: string;
  onSearch: (search: string) => void;
  openId?: string;
  onOpen: (message: EmailMessage, isByKeyboard: boolean) => void;
  onMarkMessage: MarkMessage;
  selectedIds: ReadonlySet<string>;
  onSelect: (ids: string[]) => void;
  onMoved: (ids: string[]) => void;
}

export function MessageList({
  folder,
  query,
  movedIds,
  search,
  onSearch,
  openId,
  onOpen,
  onMarkMessage,
  selectedIds,
  onSelect,
  onMoved,
}: MessageListProps) {
  const { data, error, isFetching, isFetchingNextPage, isFetchNextPageError, hasNextPage } = query;
  const [quickFilter, setQuickFilter] = useState<QuickFilter>();
  const searchFieldProps = useSearchText(search, onSearch);
  const listElement = useRef<HTMLDivElement>(null);

  const messages = useMemo(() => {
    const loadedMessages = removeDuplicates(data?.pages.flatMap(({ items }) => items) ?? []);
    // Archived messages stay in "All Mail".
    return loadedMessages.filter((message) => message.folder === "All Mail" || !movedIds.has(message.id));
  }, [data, movedIds]);
  const now = useClockValue(startOfMinute);
  const visibleMessages = messages.filter((message) => matchesQuickFilter(message, quickFilter, now));
  // A selected message may have left the list, for example if only some of the selected ones could be restored.
  const loadedSelectedIds = messages.flatMap(({ id }) => (selectedIds.has(id) ? [id] : []));
  const { label, icon } = FOLDER_META[folder];

  function loadMoreNearEnd() {
    const { scrollHeight, scrollTop, clientHeight } = listElement.current!;
    const isNearEnd = scrollTop > 0 && scrollHeight - scrollTop - clientHeight < LOAD_MORE_DISTANCE_PX;
    if (isNearEnd && hasNextPage && !isFetching && !isFetchNextPageError) query.fetchNextPage();
  }
  // The user may have scrolled to the end while the list was being refreshed, when no further page could be loaded.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only checks after each load
  useEffect(() => {
    if (!isFetching && listElement.current) loadMoreNearEnd();
  }, [isFetching]);

  const errorState = error && !isFetching && (
    <QueryErrorState
      noun="mail"
      error={error}
      onRetry={() => (isFetchNextPageError ? query.fetchNextPage() : query.refetch())}
    />
  );
  return (
    <section
      aria-label={label}
      className="flex w-100 shrink-0 flex-col border-faint border-x max-[1359px]:w-80"
    >
      <div className="flex shrink-0 items-center gap-2 px-4 pt-3 short:pt-2">
        <SearchField {...searchFieldProps} placeholder="Search mail" maxLength={200} width={400} />
        <RoundButton
          icon={RefreshCw}
          size={34}
          iconSize={15}
          surface="bare"
          title="Refresh"
          aria-label="Refresh the list"
          className={cn(isFetching && "[&_svg]:animate-spin")}
          onClick={() => query.refetch()}
        />
      </div>
      <div className="flex shrink-0 gap-1.5 border-faint border-b px-4 pt-2 pb-3 short:pb-2">
        {QUICK_FILTERS.map((option) => (
          <button
            key={option.id}
            type="button"
            aria-pressed={option.id === quickFilter}
            onClick={() => setQuickFilter(option.id === quickFilter ? undefined : option.id)}
            className={cn(
              "h-6.5 rounded-full border px-3 text-small",
              option.id === quickFilter
                ? "border-brand-tint bg-brand-tint font-semibold text-brand"
                : "border-subtle font-medium text-muted hover:bg-header",
            )}
          >
            {option.label}
          </button>
        ))}
      </div>
      {folder === "Trash" && visibleMessages.length > 0 && (
        <TrashBar
          visibleMessages={visibleMessages}
          selectedIds={loadedSelectedIds}
          onSelect={onSelect}
          onMoved={onMoved}
        />
      )}
      {!isFetchNextPageError && errorState}
      {visibleMessages.length > 0 ? (
        <div
          // Makes another list start at its top.
          key={[visibleMessages[0].accountId, folder, search, quickFilter].join()}
          ref={listElement}
          onScroll={loadMoreNearEnd}
          className="min-h-0 flex-1 overflow-y-auto"
        >
          <ul onKeyDown={moveFocusBetweenRows}>
            {visibleMessages.map((message) => (
              <MessageRow
                key={message.id}
                message={message}
                folder={folder}
                isOpen={message.id === openId}
                onOpen={(isByKeyboard) => onOpen(message, isByKeyboard)}
                onMarkMessage={onMarkMessage}
                selection={
                  folder === "Trash"
                    ? {
                        isSelected: selectedIds.has(message.id),
                        onSelect: (isTicked) =>
                          onSelect(
                            isTicked
                              ? [...loadedSelectedIds, message.id]
                              : loadedSelectedIds.filter((id) => id !== message.id),
                          ),
                      }
                    : undefined
                }
              />
            ))}
          </ul>
          {isFetchingNextPage && (
            <p className="flex items-center justify-center gap-2 py-3 text-faint">
              <Icon icon={RefreshCw} size={14} className="animate-spin" />
              Loading more…
            </p>
          )}
          {isFetchNextPageError && errorState}
        </div>
      ) : data && !(isFetching && hasNextPage) ? (
        <EmptyState
          icon={icon}
          title="No messages"
          description={quickFilter ? "Nothing matches this filter." : "This folder is empty."}
        />
      ) : (
        !errorState && (
          <p role="status" className="py-8 text-center text-faint">
            Loading…
          </p>
        )
      )}
    </section>
  );
}
