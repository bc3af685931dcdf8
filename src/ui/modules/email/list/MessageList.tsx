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
import type { Mark } from "@/ui/modules/email/marks";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { useSearchText } from "@/ui/records/useSearchText";
import { FOLDER_META, type SidebarFolder } from "./folders";
import { MessageRow } from "./MessageRow";
import { eachOnce, passesFilter, QUICK_FILTERS, type QuickFilter } from "./mails";
import { TrashBar } from "./TrashBar";

/** So near its end, in pixels, the list goes on. */
const NEAR_END = 120;

interface MessageListProps {
  folder: SidebarFolder;
  query: ReturnType<typeof useEmailMessages>;
  /** The mails that were put elsewhere or away. Until the list is read again, which takes seconds, it still holds them. */
  sorted: ReadonlySet<string>;
  search: string;
  onSearch: (search: string) => void;
  openId?: string;
  onOpen: (message: EmailMessage, isByKey: boolean) => void;
  onMark: Mark;
  ticked: ReadonlySet<string>;
  onTick: (ids: string[]) => void;
  onSorted: (ids: string[]) => void;
}

export function MessageList({
  folder,
  query,
  sorted,
  search,
  onSearch,
  openId,
  onOpen,
  onMark,
  ticked,
  onTick,
  onSorted,
}: MessageListProps) {
  const { data, error, isFetching, isFetchingNextPage, isFetchNextPageError, hasNextPage } = query;
  const [filter, setFilter] = useState<QuickFilter>();
  const searchText = useSearchText(search, onSearch);
  const list = useRef<HTMLDivElement>(null);

  const messages = useMemo(() => {
    const listed = eachOnce(data?.pages.flatMap(({ items }) => items) ?? []);
    // What is archived stays in "All Mail".
    return listed.filter((mail) => mail.folder === "All Mail" || !sorted.has(mail.id));
  }, [data, sorted]);
  const now = useClockValue(startOfMinute);
  const visible = messages.filter((message) => passesFilter(message, filter, now));
  // What is no longer there, since only some could be restored, is no longer chosen either.
  const tickedIds = messages.flatMap(({ id }) => (ticked.has(id) ? [id] : []));
  const { label, icon } = FOLDER_META[folder];

  function goOnNearEnd() {
    const { scrollHeight, scrollTop, clientHeight } = list.current!;
    const isNear = scrollTop > 0 && scrollHeight - scrollTop - clientHeight < NEAR_END;
    if (isNear && hasNextPage && !isFetching && !isFetchNextPageError) query.fetchNextPage();
  }
  // Who came to the end while the list was loading anew doesn't scroll again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once each time that a load has ended
  useEffect(() => {
    if (!isFetching && list.current) goOnNearEnd();
  }, [isFetching]);

  const failure = error && !isFetching && (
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
        <SearchField {...searchText} placeholder="Search mail" maxLength={200} width={400} />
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
        {QUICK_FILTERS.map((each) => (
          <button
            key={each.id}
            type="button"
            aria-pressed={each.id === filter}
            onClick={() => setFilter(each.id === filter ? undefined : each.id)}
            className={cn(
              "h-6.5 rounded-full border px-3 text-small",
              each.id === filter
                ? "border-brand-tint bg-brand-tint font-semibold text-brand"
                : "border-subtle font-medium text-muted hover:bg-header",
            )}
          >
            {each.label}
          </button>
        ))}
      </div>
      {folder === "Trash" && visible.length > 0 && (
        <TrashBar visible={visible} tickedIds={tickedIds} onTick={onTick} onSorted={onSorted} />
      )}
      {!isFetchNextPageError && failure}
      {visible.length > 0 ? (
        <div
          // Another list begins at its top.
          key={[visible[0].accountId, folder, search, filter].join()}
          ref={list}
          onScroll={goOnNearEnd}
          className="min-h-0 flex-1 overflow-y-auto"
        >
          <ul onKeyDown={moveFocusBetweenRows}>
            {visible.map((message) => (
              <MessageRow
                key={message.id}
                message={message}
                folder={folder}
                isOpen={message.id === openId}
                onOpen={(isByKey) => onOpen(message, isByKey)}
                onMark={onMark}
                tick={
                  folder === "Trash"
                    ? {
                        isTicked: ticked.has(message.id),
                        onTick: (isTicked) =>
                          onTick(
                            isTicked
                              ? [...tickedIds, message.id]
                              : tickedIds.filter((id) => id !== message.id),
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
          {isFetchNextPageError && failure}
        </div>
      ) : data && !(isFetching && hasNextPage) ? (
        <EmptyState
          icon={icon}
          title="No messages"
          description={filter ? "Nothing matches this filter." : "This folder is empty."}
        />
      ) : (
        !failure && (
          <p role="status" className="py-8 text-center text-faint">
            Loading…
          </p>
        )
      )}
    </section>
  );
}
