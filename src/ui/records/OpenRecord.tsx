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
import { isGone } from "./describe";
import { NotFound } from "./NotFound";
import { QueryState } from "./QueryState";

interface Surroundings {
  /** Why the record went while the user still types: it was deleted, or given to somebody else. */
  gone?: string;
  /** Keeps the record on the screen until the function that it returns is called. */
  hold: () => () => void;
}
export const OpenRecordContext = createContext<Surroundings>({ hold: () => () => {} });

/** Whether a form around here holds typed text, and what tells the forms inside whom to hold. */
export function useHolding() {
  const [holding, setHolding] = useState(0);
  // A contact is gone with its client: what holds the one holds both.
  const { gone, hold: holdAround } = use(OpenRecordContext);
  const hold = useCallback(() => {
    const release = holdAround();
    setHolding((count) => count + 1);
    return () => {
      setHolding((count) => count - 1);
      release();
    };
  }, [holdAround]);
  return { isHeld: holding > 0, hold, gone };
}

/** Keeps the open record on the screen while the user has typed something over it. Answers why it went, once it is gone. */
export function useHold(isTyped: boolean): string | undefined {
  const { gone, hold } = use(OpenRecordContext);
  useEffect(() => (isTyped ? hold() : undefined), [isTyped, hold]);
  return gone;
}

interface OpenRecordProps<Item> {
  /** None once it is gone. */
  record: Item | undefined;
  /** "client" */
  noun: string;
  /** Why it went, where the server says so. */
  reason?: string;
  /** What shows in its place. */
  otherwise?: ReactNode;
  children: (record: Item) => ReactNode;
}

/**
 * Shows a record while it is there. When somebody else deletes it or takes it from the user, a form over it in which he
 * has typed stays: it says so and keeps the text.
 */
export function OpenRecord<Item>({
  record,
  noun,
  reason = `This ${noun} was deleted, or you may not see it any more.`,
  otherwise,
  children,
}: OpenRecordProps<Item>) {
  const [last, setLast] = useState(record);
  if (record && record !== last) setLast(record);
  const around = useHolding();
  const { hold } = around;
  const gone = around.gone ?? (record ? undefined : reason);
  const surroundings = useMemo(() => ({ gone, hold }), [gone, hold]);

  const shown = record ?? (around.isHeld ? last : undefined);
  if (!shown) return otherwise;
  return <OpenRecordContext value={surroundings}>{children(shown)}</OpenRecordContext>;
}

interface LoadedRecordProps<Item> extends Pick<OpenRecordProps<Item>, "noun" | "children"> {
  query: ComponentProps<typeof QueryState>["query"] & { data: Item | undefined };
  /** What it is called while it loads. */
  what?: string;
}

/** What a screen over one record shows, from loading it to its end. */
export const LoadedRecord = <Item,>({ query, noun, what = noun, children }: LoadedRecordProps<Item>) => (
  <OpenRecord
    record={isGone(query.error) ? undefined : query.data}
    noun={noun}
    reason={query.error instanceof Error ? query.error.message : undefined}
    otherwise={
      isGone(query.error) ? (
        <NotFound noun={noun} error={query.error} />
      ) : (
        <QueryState query={query} what={what} />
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

/** The same for one record of a list that is loaded whole. */
export const ListedRecord = <Item extends { id: string }>({
  query,
  id,
  noun,
  children,
}: ListedRecordProps<Item>) => (
  <OpenRecord
    record={query.data?.find((record) => record.id === id)}
    noun={noun}
    otherwise={
      <QueryState query={query} what={noun}>
        <NotFound noun={noun} />
      </QueryState>
    }
  >
    {children}
  </OpenRecord>
);

/** Stands beside the buttons of a form whose record is gone. */
export const GoneNote = ({ reason }: { reason: string }) => (
  <p role="alert" className="min-w-0 flex-1 self-center text-danger text-small">
    {reason} What you typed can't be saved any more, but you can still copy it.
  </p>
);
