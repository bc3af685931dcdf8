import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { isSameValue } from "@/rules/changes/bothChanges";
import { ApiError, mayBeMade } from "@/ui/data/engine/ApiError";
import { refusalInWords } from "@/ui/data/engine/refusalInWords";
import { onNewest } from "@/ui/data/engine/underWay";
import { useLeaving } from "@/ui/kit/overlays/leaving";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useLeftText } from "@/ui/navigation/useDialogState";
import { useDraft } from "@/ui/navigation/useDraft";
import { useKeptState } from "@/ui/navigation/useKeptState";
import { useTabState } from "@/ui/navigation/useTabState";
import { type NameIn, valueAt, withValueAt } from "./fieldNames";
import {
  type ChangesOf,
  changesIn,
  changesMadeOf,
  type Fields,
  type FilledIn,
  filledIn,
  type MadeOf,
  type Stored,
  type ValuesOf,
  valuesOf,
} from "./fieldsFor";
import { useHold } from "./OpenRecord";
import { disputeOver, type Edited, takenOver } from "./takenOver";

type Kept<F extends Fields> = [
  Edited<ValuesOf<F>> | undefined,
  (edited: Edited<ValuesOf<F>> | undefined) => void,
];

/** Where a refusal stands: some operations take fields in a group, whose name comes first. */
const concerns = (path: string, name: string) =>
  [path, path.replace(/^[a-z]+\./i, "")].some((place) => place === name || place.startsWith(`${name}.`));

/** Brings the user to the field that is refused, and to the reason below it: they may lie out of sight. */
export function useFocusOnRefusal(refusal: object | undefined): void {
  useEffect(() => {
    if (!refusal) return;
    // What lies behind an open dialog is hidden.
    const control = document.querySelector<HTMLElement>("[aria-invalid=true]:not([aria-hidden=true] *)");
    control?.focus();
    control?.ariaDescribedByElements?.[0]?.parentElement?.scrollIntoView({ block: "nearest" });
  }, [refusal]);
}

function useForm<F extends Fields>(fields: F, record: Stored<F> | undefined, [edited, setEdited]: Kept<F>) {
  const stored = valuesOf(fields, record);
  const current = edited ?? { before: stored, values: stored };
  const { before, values } = current;
  const latest = useRef(current);
  useLayoutEffect(() => {
    latest.current = current;
  });
  function keep(next: Edited<ValuesOf<F>>) {
    latest.current = next;
    setEdited(next);
  }
  const change = (next: (values: ValuesOf<F>) => unknown) =>
    keep({ ...latest.current, values: next(latest.current.values) as ValuesOf<F> });

  const [refusal, setRefusal] = useState<{ errors: Record<string, string[]>; values: ValuesOf<F> }>();
  useFocusOnRefusal(refusal);
  const refuse = (errors: Record<string, string[]>) => setRefusal({ errors, values: latest.current.values });
  // It is about what was typed, and ends with that.
  useEffect(() => {
    if (!edited) setRefusal(undefined);
  }, [edited]);

  /** The changes that were sent last, as the form holds them once they are stored. */
  const sent = useRef<Stored<F>>(undefined);
  /** The form over what is stored by now. Where a colleague has changed the same, the user is asked first. */
  function over(now: Stored<F>, filledBy = (stored: Stored<F>) => stored): Edited<ValuesOf<F>> {
    const newest = valuesOf(fields, { ...latest.current.before, ...filledBy(now) });
    const { edited, disputed } = takenOver(latest.current, newest);
    keep(edited);
    if (disputed.length > 0) throw disputeOver(disputed);
    sent.current = filledBy(changesIn(fields, edited.before, edited.values));
    return edited;
  }

  const { madeOf, ...changes } = changesMadeOf(fields, current);
  /** What is known to be stored by now is no loss. What was typed back may have to be. */
  const isStored = (name: string) => name in changes && isSameValue(values[name], stored[name]);
  const isChanged = !Object.keys(madeOf).every(isStored);
  /** What the user reads above each field. */
  const labels = useRef(new Map<string, string>());
  useHold(isChanged);

  return {
    fields,
    before,
    values,
    /** Whether the user would lose something if the form went. */
    isChanged,
    /** Takes a function where the new values depend on what the form holds by then. */
    set: (next: Partial<ValuesOf<F>> | ((values: ValuesOf<F>) => Partial<ValuesOf<F>>)) =>
      change((now) => ({ ...now, ...(typeof next === "function" ? next(now) : next) })),
    /** For fields, which know the type of what they name. */
    setAt: (name: string, value: unknown) => change((now) => withValueAt(now, name, value)),

    /** For a new record whose form is opened again: what it begins with is taken anew where nobody has touched it. */
    renew: () => {
      if (!edited) return;
      const touched = Object.keys(changesIn(fields, before, values)).map((name) => [name, values[name]]);
      setEdited(
        touched.length > 0
          ? { before: stored, values: { ...stored, ...Object.fromEntries(touched) } }
          : undefined,
      );
    },

    /**
     * Saves what was typed over the record: `send` gets what differs, with what that was made of. When the record holds
     * something else by then, the server refuses and says what. The form takes that over and sends again, but asks first
     * about what both have changed. `filledBy` makes of what is stored what the form holds, where that isn't the same.
     */
    update: <Result>(
      send: (changes: ChangesOf<F> & MadeOf, edited: Edited<ValuesOf<F>>) => Promise<Result>,
      filledBy?: (stored: Stored<F>) => Stored<F>,
    ): Promise<Result> => {
      const read = ({ stored }: ApiError) => stored as Stored<F>;
      return onNewest<Stored<F>, Result>({}, read, (now) => {
        const edited = over(now, filledBy);
        const changes = changesMadeOf(fields, edited);
        // A default may be shown where nothing is stored.
        Object.assign(changes.madeOf, now);
        return send(changes, edited);
      });
    },
    /** What an update of one of the firm's settings sends over that as it is stored by now. */
    changesOver: (record: Stored<F> | undefined): ChangesOf<F> => {
      const { before, values } = over(valuesOf(fields, record));
      return changesIn(fields, before, values);
    },
    /** What makes a new record: of all fields, or of these. */
    filledIn: <Part extends Fields = F>(part?: Part): FilledIn<NoInfer<Part>> =>
      filledIn((part ?? fields) as Part, values),

    /** Where the form may stay open after a save: from now on, changes are told from what was sent. */
    saved: () => keep({ before: values, values: latest.current.values }),

    /** Why the field can't be saved as it is. It holds until the user changes it. */
    refusalOf: (name: string, label?: unknown): string | undefined => {
      if (typeof label === "string") labels.current.set(name, label);
      if (!refusal || valueAt(refusal.values, name) !== valueAt(values, name)) return undefined;
      return Object.entries(refusal.errors).find(([path]) => concerns(path, name))?.[1][0];
    },
    /** A refusal with the field called as it is here. */
    explain: (error: unknown): unknown => {
      const { fieldErrors, message } = error instanceof ApiError ? error : {};
      if (!fieldErrors || message !== refusalInWords(fieldErrors)) return error;
      const [path] = Object.keys(fieldErrors);
      const [, label] = [...labels.current].find(([name]) => concerns(path, name)) ?? [];
      return new Error(refusalInWords(fieldErrors, label));
    },
    /** Marks the fields that a failed save names. */
    refuse: (error: unknown) => {
      const { unanswered = [] } = latest.current;
      if (mayBeMade(error) && sent.current) {
        keep({ ...latest.current, unanswered: [...unanswered, sent.current] });
      }
      if (error instanceof ApiError && error.fieldErrors) refuse(error.fieldErrors);
    },
    /**
     * Whether one of these fields is empty, by its label. The user is told what for, or in words of the form's own, and
     * brought to the first.
     */
    lacks: (
      labels: { [Name in NameIn<ValuesOf<F>>]?: string },
      told: string | { title: string; body?: string } = "",
    ): boolean => {
      const missing = Object.entries<string | undefined>(labels).filter(
        ([name]) => !String(valueAt(values, name) ?? "").trim(),
      );
      if (missing.length === 0) return false;
      refuse(Object.fromEntries(missing.map(([name]) => [name, ["Fill this in."]])));
      const message = typeof told === "string" ? { title: `${missing[0][1]} is required${told}` } : told;
      useToastStore.getState().push({ ...message, tone: "danger" });
      return true;
    },
  };
}

/**
 * A form over a record, or for a new one. It follows the record until the user changes the first field.
 *
 *     const form = useRecordForm(contactFields, contact);
 *     form.update((changes) => update({ id, ...changes })) or create({ clientId, ...form.filledIn() })
 *
 * When the session ends, what was typed waits for the same form over the same record, or over what `about` names: a new
 * record may belong to one of several on its screen. A form within that of a screen has a key under which the navigation
 * entry keeps what was typed.
 */
export function useRecordForm<F extends Fields>(
  fields: F,
  record?: Partial<Record<keyof F, unknown>> & { id?: unknown },
  { about = record?.id, key }: { about?: unknown; key?: string } = {},
) {
  const place = [about, ...Object.keys(fields)].join(" ");
  const left = useLeftText(place, (): Edited<ValuesOf<F>> | undefined => kept[0]);
  const kept = useKeptState(key, left);
  const form = useForm(fields, record, kept);
  const renew = () => {
    // What was typed over a stored record has to know what it was made of, or it would undo a colleague's change unasked.
    if (record?.id === undefined || !form.isChanged) form.renew();
  };
  return { ...form, renew };
}

/**
 * The form of a whole screen. What was typed stays in its navigation entry until that is closed. Without a record it
 * makes a new one, which may begin with something: with today's date.
 */
export function usePageForm<F extends Fields>(
  fields: F,
  record?: Partial<Record<keyof F, unknown>>,
  start?: Partial<Record<keyof F, unknown>>,
) {
  const form = useForm(
    fields,
    record ?? start,
    useTabState<Edited<ValuesOf<F>> | undefined>("form", undefined),
  );
  const isNew = !record && !!start;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useLayoutEffect(() => {
    if (isNew) form.renew();
    // Saved while the user was asked whether to leave it: there is nothing left to ask.
    return () => useLeaving.setState({ leave: undefined });
  }, []);
  return form;
}

/**
 * The form of a part of a page. What was typed lasts until `drop` is called, also when the page is closed meanwhile;
 * without a `place` it goes with the page.
 */
export function useDraftForm<F extends Fields>(
  fields: F,
  place: string | undefined,
  record?: Partial<Record<keyof F, unknown>>,
) {
  const held = useState<Edited<ValuesOf<F>>>();
  const kept = useDraft<Edited<ValuesOf<F>>>(place ?? "");
  const [draft, setDraft] = place ? kept : held;
  return { ...useForm(fields, record, [draft, setDraft]), drop: () => setDraft(undefined) };
}

/** What a field needs of its form. */
export interface FormOf<Values> {
  fields: unknown;
  values: Values;
  setAt: (name: string, value: unknown) => void;
  refusalOf: (name: string, label?: unknown) => string | undefined;
}
