import { isSameValue } from "@/rules/changes/mergeChanges";
import { otherValueMessage } from "@/rules/changes/otherValueMessage";
import { ApiError, mayHaveSucceeded } from "@/ui/data/api/ApiError";
import { retryOnConflict } from "@/ui/data/api/runningChanges";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { mergeStoredChanges } from "@/ui/records/mergeStoredChanges";
import { useKeepRecordOpen } from "@/ui/records/OpenRecord";
import { useFocusFirstError } from "@/ui/records/useRecordForm";

type Values = Readonly<Record<string, unknown>>;

/** A record as it stands on the server. */
export interface Versioned {
  id: string;
  version: number;
  values: Values;
}

interface Draft<Record> {
  values: Values;
  /** The record that filled the form. None for a new one. */
  filledBy?: Record;
  /** Why fields can't be saved, with the values that were refused. */
  refusal?: { errors: { [key: string]: string[] }; values: Values };
  /** Values that were sent without an answer. They may be stored, so that an old value typed back is a change. */
  unanswered?: Values[];
}

const DISPUTED = "A colleague has changed the same. Compare the two, and save again to keep yours.";

interface DraftOptions<Record> {
  /** Tells the dialog from the others of the module, over a new record. */
  place: string;
  record?: Record;
  /** What a new record begins with. */
  start?: Values;
  /** The record by its id, as this page knows it by now. */
  newest: (id: string) => Record | undefined;
  /** The same as the server has it. */
  read: (id: string) => Promise<Record>;
  /** How a value of a field reads. */
  inWords?: (value: unknown, key: string) => unknown;
}

/**
 * A form over a record that is saved whole, so that nobody undoes what he hasn't seen. It follows the record until the
 * user changes something. A save on an older version is refused: then the fields that he left alone take the newest
 * values, and it is sent again, unless a colleague has changed the same as he. That he sees first.
 */
export function useVersionedForm<Record extends Versioned>({
  place,
  record,
  start = {},
  newest,
  read,
  inWords = (value) => value,
}: DraftOptions<Record>) {
  const [draft, setDraft] = useDialogState<Draft<Record>>(`${place} ${record?.id}`, {
    values: record?.values ?? start,
    filledBy: record,
  });
  const { values, filledBy, refusal, unanswered = [] } = draft;
  useFocusFirstError(refusal);
  const before = filledBy?.values ?? start;
  const isChanged = !isSameValue(values, before);

  const known = filledBy && newest(filledBy.id);
  if (filledBy && known && known.version > filledBy.version && (!isChanged || unanswered.length > 0)) {
    const { edited, conflicts } = mergeStoredChanges({ before, values, unanswered }, known.values);
    if (conflicts.length === 0) setDraft({ values: edited.values, filledBy: known });
  }

  useKeepRecordOpen(isChanged);

  /** Takes over what a colleague has saved, and gives back what goes together with it. */
  function takeOver(typed: Values, old: Record, now: Record): Values {
    const filled = { before: old.values, values: typed, unanswered };
    const { edited, conflicts } = mergeStoredChanges(filled, now.values);
    setDraft({ values: edited.values, filledBy: now });
    if (conflicts.length === 0) return edited.values;
    const both = new Set(conflicts.map(({ path }) => path.split(".")[0]));
    const errors = [...both].map((key) => [key, [otherValueMessage(inWords(now.values[key], key))]]);
    throw new ApiError("conflict", DISPUTED, Object.fromEntries(errors));
  }

  return {
    values,
    /** The saved record. */
    filledBy,
    isChanged,
    change: (next: Values) => setDraft((current) => ({ ...current, values: next })),
    /** Saves what was typed over the record. `send` names the version that it was made of. */
    update<Result>(
      old: Record,
      typed: Values,
      send: (values: Values, made: Record) => Promise<Result>,
    ): Promise<Result> {
      let [made, sent] = [old, typed];
      return retryOnConflict<Record | undefined, Result>(
        undefined,
        () => read(old.id),
        async (now) => {
          if (now) [sent, made] = [takeOver(sent, made, now), now];
          return send(sent, made).catch((error) => {
            if (mayHaveSucceeded(error)) {
              setDraft((current) => ({ ...current, unanswered: [...(current.unanswered ?? []), sent] }));
            }
            throw error;
          });
        },
      );
    },
    /** Marks the fields that a failed save names. */
    showFieldErrors(error: unknown): void {
      const errors = error instanceof ApiError && error.fieldErrors;
      if (errors) setDraft((current) => ({ ...current, refusal: { errors, values: current.values } }));
    },
    /** Why a field can't be saved as it is. It holds until the user changes it. */
    fieldError: (key: string): string | undefined =>
      refusal && isSameValue(refusal.values[key], values[key]) ? refusal.errors[key]?.[0] : undefined,
    /** The server has taken what was sent, as this record. What was typed meanwhile stays. */
    saved: (sent: Values, record: Record) =>
      setDraft(({ values }) => ({
        values: mergeStoredChanges({ before: sent, values }, record.values).edited.values,
        filledBy: record,
      })),
  };
}
