import {
  type ComponentProps,
  createContext,
  type ReactNode,
  use,
  useCallback,
  useMemo,
  useState,
} from "react";
import { isGone } from "./describe";
import { NotFound } from "./NotFound";
import { QueryState } from "./QueryState";

interface Surroundings {
  /** What somebody else has deleted, while the user still types: "client". */
  deleted?: string;
  /** Keeps the record on the screen until the function that it returns is called. */
  hold: () => () => void;
}
export const OpenRecordContext = createContext<Surroundings>({ hold: () => () => {} });

/** Whether a form around here holds typed text, and what tells the forms inside whom to hold. */
export function useHolding() {
  const [holding, setHolding] = useState(0);
  // A contact is gone with its client: what holds the one holds both.
  const { deleted, hold: holdAround } = use(OpenRecordContext);
  const hold = useCallback(() => {
    const release = holdAround();
    setHolding((count) => count + 1);
    return () => {
      setHolding((count) => count - 1);
      release();
    };
  }, [holdAround]);
  return { isHeld: holding > 0, hold, deleted };
}

interface OpenRecordProps<Item> {
  /** None once it is deleted. */
  record: Item | undefined;
  /** "client" */
  noun: string;
  /** What shows in its place. */
  otherwise?: ReactNode;
  children: (record: Item) => ReactNode;
}

/**
 * Shows a record while it is there. When somebody else deletes it, a form over it in which the user has typed stays:
 * it says so and keeps the text.
 */
export function OpenRecord<Item>({ record, noun, otherwise, children }: OpenRecordProps<Item>) {
  const [last, setLast] = useState(record);
  if (record && record !== last) setLast(record);
  const around = useHolding();
  const { hold } = around;
  const deleted = record ? around.deleted : noun;
  const surroundings = useMemo(() => ({ deleted, hold }), [deleted, hold]);

  const shown = record ?? (around.isHeld ? last : undefined);
  if (!shown) return otherwise;
  return <OpenRecordContext value={surroundings}>{children(shown)}</OpenRecordContext>;
}

interface LoadedRecordProps<Item> extends Pick<OpenRecordProps<Item>, "noun" | "children"> {
  query: ComponentProps<typeof QueryState>["query"] & { data: Item | undefined };
}

/** What a screen over one record shows, from loading it to its end. */
export const LoadedRecord = <Item,>({ query, noun, children }: LoadedRecordProps<Item>) => (
  <OpenRecord
    record={isGone(query.error) ? undefined : query.data}
    noun={noun}
    otherwise={
      isGone(query.error) ? (
        <NotFound noun={noun} error={query.error} />
      ) : (
        <QueryState query={query} what={noun} />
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
export const DeletedNote = ({ noun }: { noun: string }) => (
  <p role="alert" className="min-w-0 flex-1 self-center text-danger text-small">
    Somebody has deleted this {noun}. What you typed can't be saved any more, but you can still copy it.
  </p>
);
