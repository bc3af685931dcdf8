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
  type ValuesOf,
  valuesOf,
} from "./fieldsFor";
import { useHold } from "./OpenRecord";
import { disputeOver, type Edited, type SentAs, takenOver } from "./takenOver";

type Stored<F extends Fields> = Partial<Record<keyof F, unknown>>;
type MadeOf = { madeOf: Record<string, unknown> };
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

function useForm<F extends Fields>(
  fields: F,
  record: Partial<Record<keyof F, unknown>> | undefined,
  [edited, setEdited]: Kept<F>,
) {
  const stored = valuesOf(fields, record);
  const current = edited ?? { before: stored, values: stored };
  const { values } = current;
  /** What was sent without an answer: any of it may be saved. */
  const unanswered = useRef<ValuesOf<F>[]>([]);
  // Where some of it is known to be saved, whoever goes back to what was there before changes it once more.
  const saved = Object.entries(stored).filter(([name, known]) =>
    unanswered.current.some((tried) => isSameValue(tried[name], known)),
  );
  const before: ValuesOf<F> = { ...current.before, ...Object.fromEntries(saved) };
  const latest = useRef(current);
  useLayoutEffect(() => {
    latest.current = current;
  });

  function change(next: (values: ValuesOf<F>) => unknown) {
    latest.current = { ...latest.current, values: next(latest.current.values) as ValuesOf<F> };
    setEdited(latest.current);
  }

  const [refusal, setRefusal] = useState<{ errors: Record<string, string[]>; values: ValuesOf<F> }>();
  useFocusOnRefusal(refusal);
  /** Where the user has read that a colleague has changed the same: what was known here of the record then. */
  const asked = useRef(new Map<string, unknown>());
  function refuse(errors: Record<string, string[]>) {
    if (errors.madeOf) for (const name of Object.keys(errors)) asked.current.set(name, stored[name]);
    setRefusal({ errors, values: latest.current.values });
  }

  const sent = useRef<ValuesOf<F>>(undefined);
  function remember(error: unknown) {
    if (mayBeMade(error) && sent.current) unanswered.current.push(sent.current);
  }
  // All of it is about what was typed, and ends with that.
  useEffect(() => {
    if (edited) return;
    setRefusal(undefined);
    asked.current.clear();
    unanswered.current = [];
  }, [edited]);

  /** Whether his own holds: he has been asked, and the colleague hasn't changed it again since. */
  const ownHolds = (name: string) =>
    asked.current.has(name) &&
    [before, stored].some((known) => isSameValue(known[name], asked.current.get(name)));
  /** Whether the server may hold what such a try has changed, as far as it is known here. */
  const mayHoldOwn = (name: string) =>
    unanswered.current.some((tried) => !isSameValue(tried[name], before[name])) &&
    isSameValue(before[name], stored[name]);

  /** Takes over what a colleague has saved since the form was filled. */
  function takeOver(record: Stored<F> | undefined, sentAs?: SentAs<ValuesOf<F>>): void {
    const newest = valuesOf(fields, record);
    const { edited, disputed } = takenOver(latest.current, newest, unanswered.current, sentAs);
    latest.current = edited;
    setEdited(edited);
    if (disputed.length > 0) throw disputeOver(disputed);
  }

  /** A default stands in the form though the record has nothing there. */
  const isOnlyShown = (name: string) =>
    before[name] === (fields[name] as unknown) && (record?.[name] ?? "") === "";
  const isChanged = Object.keys(changesIn(fields, before, values)).length > 0;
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

    /** What an update sends: of all fields, or of these, with what it was made of. */
    changes: <Part extends Fields = F>(part?: Part): ChangesOf<NoInfer<Part>> & MadeOf => {
      sent.current = values;
      const { madeOf, ...changes } = changesMadeOf((part ?? fields) as Part, { before, values });
      const open = Object.entries(madeOf).filter(([name]) => !ownHolds(name) && !mayHoldOwn(name));
      const known = open.map(([name, shown]) => [name, isOnlyShown(name) ? null : shown]);
      return { ...changes, madeOf: Object.fromEntries(known) };
    },
    /** What an update sends over the record as it is stored by now. Where a colleague has changed the same, he is asked first. */
    changesOver: (record: Stored<F> | undefined): ChangesOf<F> => {
      takeOver(record);
      sent.current = latest.current.values;
      return changesIn(fields, latest.current.before, latest.current.values);
    },
    /**
     * Sends an update that says what it was made of. When a colleague has changed that meanwhile, the form reads the record
     * anew, and sends what both have changed. After a try without an answer it begins with that: what is typed back would
     * be no change. `sentAs` leaves out what the values hold beside that.
     */
    update: <Result>(
      read: () => Promise<Stored<F>>,
      send: (edited: Edited<ValuesOf<F>>) => Promise<Result>,
      sentAs?: SentAs<ValuesOf<F>>,
    ): Promise<Result> =>
      onNewest<Stored<F> | undefined, Result>(undefined, read, async (known) => {
        const newest = known ?? (unanswered.current.length > 0 ? await read() : undefined);
        if (newest) takeOver(newest, sentAs);
        sent.current = latest.current.values;
        return send(latest.current).catch((error) => {
          remember(error);
          throw error;
        });
      }),
    /** What makes a new record: of all fields, or of these. */
    filledIn: <Part extends Fields = F>(part?: Part): FilledIn<NoInfer<Part>> =>
      filledIn((part ?? fields) as Part, values),

    /** Where the form may stay open after a save: from now on, changes are told from what was sent. */
    saved: () => {
      latest.current = { ...latest.current, before: values };
      setEdited(latest.current);
    },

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
      remember(error);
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
 *     update({ id, ...form.changes() }) or create({ clientId, ...form.filledIn() })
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
