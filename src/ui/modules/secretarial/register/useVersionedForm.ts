import { use, useEffect, useState } from "react";
import { ApiError } from "@/ui/data/engine/ApiError";
import { OpenRecordContext } from "@/ui/records/OpenRecord";

type Values = Readonly<Record<string, unknown>>;

/** A record as it stands on the server. */
export interface Versioned {
  id: string;
  version: number;
  values: Values;
}

interface Draft {
  values: Values;
  /** The record that filled the form. None for a new one. */
  filledBy?: Versioned;
  /** Somebody else had saved before. */
  isRefused: boolean;
}

const isBlank = (value: unknown) => value === undefined || value === null || value === "";
const isSame = (one: unknown, other: unknown) => one === other || (isBlank(one) && isBlank(other));
const keysOf = (...all: Values[]) => [...new Set(all.flatMap(Object.keys))];

/** The newest values, but for those that the user has changed since the form was filled. */
const rebased = (values: Values, filledWith: Values, newest: Values): Values =>
  Object.fromEntries(
    keysOf(newest, values).map((key) => [
      key,
      isSame(values[key], filledWith[key]) ? newest[key] : values[key],
    ]),
  );

interface DraftOptions {
  record?: Versioned;
  /** What a new record begins with. */
  start?: Values;
  /** The record by its id, as it is known by now. */
  newest: (id: string) => Versioned | undefined;
  /** Asks for what somebody else has changed. */
  refresh: () => Promise<unknown>;
}

/**
 * A form over a record that is saved whole, so that nobody undoes what he hasn't seen. It follows the record until the
 * user changes something. A save on an older version is refused: then the fields that he left alone take the newest
 * values, and the next save goes through.
 */
export function useVersionedForm({ record, start = {}, newest, refresh }: DraftOptions) {
  const [draft, setDraft] = useState<Draft>({
    values: record?.values ?? start,
    filledBy: record,
    isRefused: false,
  });
  const { values, filledBy, isRefused } = draft;
  const before = filledBy?.values ?? start;
  const isChanged = keysOf(values, before).some((key) => !isSame(values[key], before[key]));

  const known = filledBy && newest(filledBy.id);
  if (filledBy && known && known.version > filledBy.version && (isRefused || !isChanged)) {
    setDraft({ values: rebased(values, filledBy.values, known.values), filledBy: known, isRefused: false });
  }

  const { hold } = use(OpenRecordContext);
  useEffect(() => (isChanged ? hold() : undefined), [isChanged, hold]);

  return {
    values,
    /** The saved record: an update names its id and version. */
    filledBy,
    isChanged,
    change: (next: Values) => setDraft((current) => ({ ...current, values: next })),
    /** The server has taken what was sent, as this record. What was typed meanwhile stays. */
    saved: (sent: Values, record: Versioned) =>
      setDraft((current) => ({
        values: rebased(current.values, sent, record.values),
        filledBy: record,
        isRefused: false,
      })),
    /** For `useSaving`. */
    refuse: (error: unknown) => {
      // A CIN that another company has is a conflict too, but one of a field.
      if (!(error instanceof ApiError && error.code === "conflict") || error.fieldErrors) return;
      setDraft((current) => ({ ...current, isRefused: true }));
      refresh();
    },
  };
}
