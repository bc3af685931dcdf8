import { isSameValue } from "@/rules/changes/mergeChanges";
import { otherValueMessage } from "@/rules/changes/otherValueMessage";
import { ApiError, mayHaveSucceeded } from "@/ui/data/api/ApiError";
import { retryOnConflict } from "@/ui/data/api/runningChanges";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { mergeStoredChanges } from "@/ui/records/mergeStoredChanges";
import { useKeepRecordOpen } from "@/ui/records/OpenRecord";
import { useFocusFirstError } from "@/ui/records/useRecordForm";

type Values = Readonly<Record<string, unknown>>;

/** A stored record. Each change increases its version. */
export interface VersionedRecord {
  id: string;
  version: number;
  values: Values;
}

interface FormState<Stored> {
  values: Values;
  /** The stored record on which the values are based. Undefined for a new record. */
  storedRecord?: Stored;
  /** The server's errors by field, and the values that it refused. */
  shownErrors?: { errors: { [key: string]: string[] }; values: Values };
  /**
   * Values that were sent without getting an answer. They may have been stored, so a field that the user changes back
   * to its old value has to be saved again.
   */
  unanswered?: Values[];
}

const CONFLICT_MESSAGE =
  "A colleague has changed the same fields. Compare the values, and save again to keep your values.";

interface VersionedFormOptions<Stored> {
  /** Identifies the dialog within the module. */
  dialogKey: string;
  record?: Stored;
  newRecordValues?: Values;
  /** Returns the record as the screen has last loaded it. */
  findLatest: (id: string) => Stored | undefined;
  /** Reads the record from the server. */
  readStored: (id: string) => Promise<Stored>;
  /** Formats another user's value for the error message at its field. */
  formatValue?: (value: unknown, key: string) => unknown;
}

/**
 * The form for a record that is always saved with all its values. It shows the latest stored values until the user
 * changes something. If another user has saved the record since then, the server refuses the save. The form then takes
 * over the other user's changes and is sent again. If both users have changed the same field, the user has to decide
 * first.
 */
export function useVersionedForm<Stored extends VersionedRecord>({
  dialogKey,
  record,
  newRecordValues = {},
  findLatest,
  readStored,
  formatValue = (value) => value,
}: VersionedFormOptions<Stored>) {
  const [state, setState] = useDialogState<FormState<Stored>>(`${dialogKey} ${record?.id}`, {
    values: record?.values ?? newRecordValues,
    storedRecord: record,
  });
  const { values, storedRecord, shownErrors, unanswered = [] } = state;
  useFocusFirstError(shownErrors);
  const before = storedRecord?.values ?? newRecordValues;
  const isChanged = !isSameValue(values, before);

  const latestRecord = storedRecord && findLatest(storedRecord.id);
  if (
    storedRecord &&
    latestRecord &&
    latestRecord.version > storedRecord.version &&
    (!isChanged || unanswered.length > 0)
  ) {
    const { edited, conflicts } = mergeStoredChanges({ before, values, unanswered }, latestRecord.values);
    if (conflicts.length === 0) setState({ values: edited.values, storedRecord: latestRecord });
  }

  useKeepRecordOpen(isChanged);

  /** Merges another user's changes into the form. Throws an error if both users have changed the same field. */
  function mergeStored(typedValues: Values, baseRecord: Stored, latestRecord: Stored): Values {
    const typedEdits = { before: baseRecord.values, values: typedValues, unanswered };
    const { edited, conflicts } = mergeStoredChanges(typedEdits, latestRecord.values);
    setState({ values: edited.values, storedRecord: latestRecord });
    if (conflicts.length === 0) return edited.values;
    const conflictingKeys = new Set(conflicts.map(({ path }) => path.split(".")[0]));
    const errors = [...conflictingKeys].map((key) => [
      key,
      [otherValueMessage(formatValue(latestRecord.values[key], key))],
    ]);
    throw new ApiError("conflict", CONFLICT_MESSAGE, Object.fromEntries(errors));
  }

  return {
    values,
    storedRecord,
    isChanged,
    setValues: (newValues: Values) => setState((current) => ({ ...current, values: newValues })),
    /**
     * Saves changes to a stored record. `send` gets the values, and the record whose version it must send with them.
     */
    update<Result>(
      originalRecord: Stored,
      typedValues: Values,
      send: (values: Values, baseRecord: Stored) => Promise<Result>,
    ): Promise<Result> {
      let [baseRecord, sentValues] = [originalRecord, typedValues];
      return retryOnConflict<Stored | undefined, Result>(
        undefined,
        () => readStored(originalRecord.id),
        async (latestRecord) => {
          if (latestRecord)
            [sentValues, baseRecord] = [mergeStored(sentValues, baseRecord, latestRecord), latestRecord];
          return send(sentValues, baseRecord).catch((error) => {
            if (mayHaveSucceeded(error)) {
              setState((current) => ({
                ...current,
                unanswered: [...(current.unanswered ?? []), sentValues],
              }));
            }
            throw error;
          });
        },
      );
    },
    /** Shows the errors of a failed save at their fields. */
    showFieldErrors(error: unknown): void {
      const errors = error instanceof ApiError && error.fieldErrors;
      if (errors) setState((current) => ({ ...current, shownErrors: { errors, values: current.values } }));
    },
    /** The error message of a field. It disappears when the user changes the value. */
    fieldError: (key: string): string | undefined =>
      shownErrors && isSameValue(shownErrors.values[key], values[key])
        ? shownErrors.errors[key]?.[0]
        : undefined,
    /** For forms that stay open after saving. Values that the user has typed since `sentValues` were sent stay. */
    markSaved: (sentValues: Values, record: Stored) =>
      setState(({ values }) => ({
        values: mergeStoredChanges({ before: sentValues, values }, record.values).edited.values,
        storedRecord: record,
      })),
  };
}
