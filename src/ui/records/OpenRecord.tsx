import {
  type ComponentProps,
  createContext,
  type ReactNode,
  use,
  useCallback,
  useEffect,
  useMemo,
  useState,
} from "react";
import { isRecordUnavailable } from "./describe";
import { QueryState } from "./QueryState";
import { RecordNotFound } from "./RecordNotFound";

interface OpenRecordState {
  /**
   * Why the record is unavailable: it was deleted, or the user may not see it any more. Undefined while it is
   * available.
   */
  unavailableReason?: string;
  /** Keeps the record on the screen until the returned function is called. */
  keepOpen: () => () => void;
}
export const OpenRecordContext = createContext<OpenRecordState>({ keepOpen: () => () => {} });

/**
 * Keeps track of the forms inside a component. `hasUnsavedText` is true while at least one of them has unsaved
 * text.
 */
export function useNestedForms() {
  const [typedFormCount, setTypedFormCount] = useState(0);
  // The record may be part of another open record, such as a contact of a client. Then both have to stay open.
  const { unavailableReason, keepOpen: keepParentOpen } = use(OpenRecordContext);
  const keepOpen = useCallback(() => {
    const release = keepParentOpen();
    setTypedFormCount((count) => count + 1);
    return () => {
      setTypedFormCount((count) => count - 1);
      release();
    };
  }, [keepParentOpen]);
  return { hasUnsavedText: typedFormCount > 0, keepOpen, unavailableReason };
}

/**
 * Keeps the open record on the screen while a form has unsaved text. If the record is unavailable, returns the
 * reason.
 */
export function useKeepRecordOpen(hasUnsavedText: boolean): string | undefined {
  const { unavailableReason, keepOpen } = use(OpenRecordContext);
  useEffect(() => (hasUnsavedText ? keepOpen() : undefined), [hasUnsavedText, keepOpen]);
  return unavailableReason;
}

interface OpenRecordProps<Item> {
  /** Undefined if the record is unavailable. */
  record: Item | undefined;
  /** For example "client". */
  noun: string;
  /** Why the record is unavailable, if the server has given a reason. */
  reason?: string;
  /** Shown instead of an unavailable record. */
  fallback?: ReactNode;
  children: (record: Item) => ReactNode;
}

/**
 * Shows a record while it is available. If another user deletes it or takes away the right to see it, a form with
 * unsaved text stays open, so that the text can be copied.
 */
export function OpenRecord<Item>({
  record,
  noun,
  reason = `This ${noun} was deleted, or isn't visible to you any more.`,
  fallback,
  children,
}: OpenRecordProps<Item>) {
  const [lastRecord, setLastRecord] = useState(record);
  if (record && record !== lastRecord) setLastRecord(record);
  const nestedForms = useNestedForms();
  const { keepOpen } = nestedForms;
  const unavailableReason = nestedForms.unavailableReason ?? (record ? undefined : reason);
  const contextValue = useMemo(() => ({ unavailableReason, keepOpen }), [unavailableReason, keepOpen]);

  const shownRecord = record ?? (nestedForms.hasUnsavedText ? lastRecord : undefined);
  if (!shownRecord) return fallback;
  return <OpenRecordContext value={contextValue}>{children(shownRecord)}</OpenRecordContext>;
}

interface LoadedRecordProps<Item> extends Pick<OpenRecordProps<Item>, "noun" | "children"> {
  query: ComponentProps<typeof QueryState>["query"] & { data: Item | undefined };
  /** What the record is called while it loads. Defaults to `noun`. */
  loadingNoun?: string;
}

/** Shows a record from its own query, or why it can't be shown. */
export const LoadedRecord = <Item,>({
  query,
  noun,
  loadingNoun = noun,
  children,
}: LoadedRecordProps<Item>) => (
  <OpenRecord
    record={isRecordUnavailable(query.error) ? undefined : query.data}
    noun={noun}
    reason={query.error instanceof Error ? query.error.message : undefined}
    fallback={
      isRecordUnavailable(query.error) ? (
        <RecordNotFound noun={noun} error={query.error} />
      ) : (
        <QueryState query={query} noun={loadingNoun} />
      )
    }
  >
    {children}
  </OpenRecord>
);

interface ListedRecordProps<Item> extends Pick<OpenRecordProps<Item>, "noun" | "children"> {
  query: ComponentProps<typeof QueryState>["query"] & { data: readonly Item[] | undefined };
  id: string;
}

/** Shows one record of a list that is loaded completely. */
export const ListedRecord = <Item extends { id: string }>({
  query,
  id,
  noun,
  children,
}: ListedRecordProps<Item>) => (
  <OpenRecord
    record={query.data?.find((record) => record.id === id)}
    noun={noun}
    fallback={
      <QueryState query={query} noun={noun}>
        <RecordNotFound noun={noun} />
      </QueryState>
    }
  >
    {children}
  </OpenRecord>
);

/** Shown beside the buttons of a form whose record is unavailable. */
export const UnavailableRecordNote = ({ reason }: { reason: string }) => (
  <p role="alert" className="min-w-0 flex-1 self-center text-danger text-small">
    {reason} What you typed can't be saved any more, but you can still copy it.
  </p>
);
