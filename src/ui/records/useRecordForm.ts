import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { isSameValue } from "@/rules/changes/mergeChanges";
import { ApiError, mayHaveSucceeded } from "@/ui/data/api/ApiError";
import { fieldErrorMessage } from "@/ui/data/api/fieldErrorMessage";
import { retryOnConflict } from "@/ui/data/api/runningChanges";
import { usePendingLeave } from "@/ui/kit/overlays/confirmLeave";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useUnsavedDialogText } from "@/ui/navigation/useDialogState";
import { useDraft } from "@/ui/navigation/useDraft";
import { useRestoredState } from "@/ui/navigation/useRestoredState";
import { useTabState } from "@/ui/navigation/useTabState";
import { type FieldPath, replaceValueAt, valueAt } from "./fieldPaths";
import {
  type ChangesOf,
  changedFields,
  changesWithOriginals,
  type Fields,
  type FilledValues,
  filledValues,
  initialValues,
  type OriginalValues,
  type StoredFields,
  type ValuesOf,
} from "./fieldsFor";
import { conflictError, type EditedValues, mergeStoredChanges } from "./mergeStoredChanges";
import { useKeepRecordOpen } from "./OpenRecord";

type EditedState<F extends Fields> = [
  EditedValues<ValuesOf<F>> | undefined,
  (edited: EditedValues<ValuesOf<F>> | undefined) => void,
];

/**
 * Whether a server error belongs to a field. Some operations have their fields in a group, whose name then comes
 * first.
 */
const isErrorOfField = (path: string, name: string) =>
  [path, path.replace(/^[a-z]+\./i, "")].some(
    (errorPath) => errorPath === name || errorPath.startsWith(`${name}.`),
  );

/** Focuses the first invalid field, and scrolls to its error message. */
export function useFocusFirstError(errors: object | undefined): void {
  useEffect(() => {
    if (!errors) return;
    // Fields behind an open dialog are hidden and can't be focused.
    const control = document.querySelector<HTMLElement>("[aria-invalid=true]:not([aria-hidden=true] *)");
    control?.focus();
    control?.ariaDescribedByElements?.[0]?.parentElement?.scrollIntoView({ block: "nearest" });
  }, [errors]);
}

function useFormState<F extends Fields>(
  fields: F,
  record: StoredFields<F> | undefined,
  [edited, setEdited]: EditedState<F>,
) {
  const stored = initialValues(fields, record);
  const current = edited ?? { before: stored, values: stored };
  const { before, values } = current;
  const latest = useRef(current);
  useLayoutEffect(() => {
    latest.current = current;
  });
  function updateEdited(next: EditedValues<ValuesOf<F>>) {
    latest.current = next;
    setEdited(next);
  }
  const changeValues = (next: (values: ValuesOf<F>) => unknown) =>
    updateEdited({ ...latest.current, values: next(latest.current.values) as ValuesOf<F> });

  const [shownErrors, setShownErrors] = useState<{ errors: Record<string, string[]>; values: ValuesOf<F> }>();
  useFocusFirstError(shownErrors);
  const showErrors = (errors: Record<string, string[]>) =>
    setShownErrors({ errors, values: latest.current.values });
  // The errors are about the typed values, and disappear when these are discarded.
  useEffect(() => {
    if (!edited) setShownErrors(undefined);
  }, [edited]);

  /** The changes that were last sent to the server, converted to values of the form. */
  const lastSent = useRef<StoredFields<F>>(undefined);
  /**
   * Merges the latest stored values into the form. Throws an error if both the user and another user have changed
   * the same value, so that the user can decide.
   */
  function mergeStored(
    latestStored: StoredFields<F>,
    toFormFields = (stored: StoredFields<F>) => stored,
  ): EditedValues<ValuesOf<F>> {
    const newest = initialValues(fields, { ...latest.current.before, ...toFormFields(latestStored) });
    const { edited, conflicts } = mergeStoredChanges(latest.current, newest);
    updateEdited(edited);
    if (conflicts.length > 0) throw conflictError(conflicts);
    lastSent.current = toFormFields(changedFields(fields, edited.before, edited.values));
    return edited;
  }

  const { madeOf, ...changes } = changesWithOriginals(fields, current);
  /**
   * Whether the user's value for a field is already stored, so that it can't get lost. False for a value that was sent
   * without getting an answer and then changed back: the server may have stored the sent value.
   */
  const isStored = (name: string) => name in changes && isSameValue(values[name], stored[name]);
  const isChanged = !Object.keys(madeOf).every(isStored);
  /** The labels of the fields by path. */
  const labels = useRef(new Map<string, string>());
  useKeepRecordOpen(isChanged);

  return {
    fields,
    before,
    values,
    /** Whether the form has unsaved changes. */
    isChanged,
    /** Pass a function if the new values depend on the current ones. */
    set: (next: Partial<ValuesOf<F>> | ((values: ValuesOf<F>) => Partial<ValuesOf<F>>)) =>
      changeValues((now) => ({ ...now, ...(typeof next === "function" ? next(now) : next) })),
    /** Replaces the value at a path. Only for field components, which check its type. */
    setAt: (name: string, value: unknown) => changeValues((now) => replaceValueAt(now, name, value)),

    /**
     * For a new record whose form is opened again: fields that the user hasn't changed get their current default
     * values.
     */
    resetUntouchedFields: () => {
      if (!edited) return;
      const touched = Object.keys(changedFields(fields, before, values)).map((name) => [name, values[name]]);
      setEdited(
        touched.length > 0
          ? { before: stored, values: { ...stored, ...Object.fromEntries(touched) } }
          : undefined,
      );
    },

    /**
     * Saves the changes to a stored record. `send` gets the changed fields and their original values. If another
     * user has changed these, the server refuses and returns the stored values. They are merged into the form,
     * which is then sent again. If both users have changed the same value, the user has to decide first.
     * `toFormFields` converts stored values if the form has them in another form.
     */
    update: <Result>(
      send: (changes: ChangesOf<F> & OriginalValues, edited: EditedValues<ValuesOf<F>>) => Promise<Result>,
      toFormFields?: (stored: StoredFields<F>) => StoredFields<F>,
    ): Promise<Result> => {
      const readStored = ({ stored }: ApiError) => stored as StoredFields<F>;
      return retryOnConflict<StoredFields<F>, Result>({}, readStored, (latestStored) => {
        const edited = mergeStored(latestStored, toFormFields);
        const changes = changesWithOriginals(fields, edited);
        // The form may show a default although nothing is stored, so the server's own values take precedence.
        Object.assign(changes.madeOf, latestStored);
        return send(changes, edited);
      });
    },
    /** For one of the firm's settings: merges the latest stored value into the form, and returns the changes. */
    changesToSetting: (record: StoredFields<F> | undefined): ChangesOf<F> => {
      const { before, values } = mergeStored(initialValues(fields, record));
      return changedFields(fields, before, values);
    },
    /** Returns the fields for a new record. With `part`, only those fields are included. */
    filledValues: <Part extends Fields = F>(part?: Part): FilledValues<NoInfer<Part>> =>
      filledValues((part ?? fields) as Part, values),

    /** For forms that stay open after saving: from now on, changes are compared with the saved values. */
    markSaved: () => updateEdited({ before: values, values: latest.current.values }),

    /** The error message of a field. It disappears when the user changes the value. */
    fieldError: (name: string, label?: unknown): string | undefined => {
      if (typeof label === "string") labels.current.set(name, label);
      if (!shownErrors || valueAt(shownErrors.values, name) !== valueAt(values, name)) return undefined;
      return Object.entries(shownErrors.errors).find(([path]) => isErrorOfField(path, name))?.[1][0];
    },
    /** Replaces the field's name in an error message by its label in this form. */
    explainError: (error: unknown): unknown => {
      const { fieldErrors, message } = error instanceof ApiError ? error : {};
      if (!fieldErrors || message !== fieldErrorMessage(fieldErrors)) return error;
      const [path] = Object.keys(fieldErrors);
      const [, label] = [...labels.current].find(([name]) => isErrorOfField(path, name)) ?? [];
      return new Error(fieldErrorMessage(fieldErrors, label));
    },
    /** Shows the errors of a failed save at their fields. */
    showFieldErrors: (error: unknown) => {
      const { unanswered = [] } = latest.current;
      if (mayHaveSucceeded(error) && lastSent.current) {
        updateEdited({ ...latest.current, unanswered: [...unanswered, lastSent.current] });
      }
      if (error instanceof ApiError && error.fieldErrors) showErrors(error.fieldErrors);
    },
    /**
     * Returns whether any of these fields is empty. If so, focuses the first one and shows a toast. `labels` has
     * the fields' labels by path. `purposeOrMessage` is either the end of the sentence, such as " for a recurring
     * service", or the whole message.
     */
    hasMissingFields: (
      labels: { [Name in FieldPath<ValuesOf<F>>]?: string },
      purposeOrMessage: string | { title: string; body?: string } = "",
    ): boolean => {
      const missing = Object.entries<string | undefined>(labels).filter(
        ([name]) => !String(valueAt(values, name) ?? "").trim(),
      );
      if (missing.length === 0) return false;
      showErrors(Object.fromEntries(missing.map(([name]) => [name, ["Fill this in."]])));
      const message =
        typeof purposeOrMessage === "string"
          ? { title: `${missing[0][1]} is required${purposeOrMessage}` }
          : purposeOrMessage;
      useToastStore.getState().push({ ...message, tone: "danger" });
      return true;
    },
  };
}

/**
 * The form of a stored record, or of a new one. It shows the stored values until the user changes a field.
 *
 *     const form = useRecordForm(contactFields, contact);
 *     form.update((changes) => update({ id, ...changes })) or create({ clientId, ...form.filledValues() })
 *
 * If the session ends, unsaved text is restored when the user opens the same form for the same record again. If
 * one screen has forms for several new records, `recordKey` tells them apart. With a `stateKey`, unsaved text is
 * stored in the tab.
 */
export function useRecordForm<F extends Fields>(
  fields: F,
  record?: Partial<Record<keyof F, unknown>> & { id?: unknown },
  { recordKey = record?.id, stateKey }: { recordKey?: unknown; stateKey?: string } = {},
) {
  const formKey = [recordKey, ...Object.keys(fields)].join(" ");
  const unsavedEdits = useUnsavedDialogText(
    formKey,
    (): EditedValues<ValuesOf<F>> | undefined => editedState[0],
  );
  const editedState = useRestoredState(stateKey, unsavedEdits);
  const form = useFormState(fields, record, editedState);
  const resetUntouchedFields = () => {
    // With unsaved changes to a stored record, their original values must be kept too. Otherwise saving could undo
    // another user's changes.
    if (record?.id === undefined || !form.isChanged) form.resetUntouchedFields();
  };
  return { ...form, resetUntouchedFields };
}

/**
 * The form of a whole page. Unsaved text is kept until the page's tab is closed. Without a `record`,
 * the form is for a new one and starts with `newRecordValues`.
 */
export function usePageForm<F extends Fields>(
  fields: F,
  record?: Partial<Record<keyof F, unknown>>,
  newRecordValues?: Partial<Record<keyof F, unknown>>,
) {
  const form = useFormState(
    fields,
    record ?? newRecordValues,
    useTabState<EditedValues<ValuesOf<F>> | undefined>("form", undefined),
  );
  const isNew = !record && !!newRecordValues;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once, when the screen opens
  useLayoutEffect(() => {
    if (isNew) form.resetUntouchedFields();
    // Closes the question whether to leave the page, in case the record was saved in the meantime.
    return () => usePendingLeave.setState({ leave: undefined });
  }, []);
  return form;
}

/**
 * The form of a part of a page. With a `draftKey`, unsaved text is kept after the page is closed, until `discard`
 * is called.
 */
export function useDraftForm<F extends Fields>(
  fields: F,
  draftKey: string | undefined,
  record?: Partial<Record<keyof F, unknown>>,
) {
  const localState = useState<EditedValues<ValuesOf<F>>>();
  const draftState = useDraft<EditedValues<ValuesOf<F>>>(draftKey ?? "");
  const [draft, setDraft] = draftKey ? draftState : localState;
  return { ...useFormState(fields, record, [draft, setDraft]), discard: () => setDraft(undefined) };
}

/** What a field component needs to know about its form. */
export interface FormOf<Values> {
  fields: unknown;
  values: Values;
  setAt: (name: string, value: unknown) => void;
  fieldError: (name: string, label?: unknown) => string | undefined;
}
