import { useLayoutEffect, useRef, useState } from "react";
import { mayHaveSucceeded } from "@/ui/data/api/ApiError";
import { refreshVisibleQueries } from "@/ui/data/api/refresh";
import { type Message, useSaving } from "./useSaving";

interface SavedToggleOptions<Result> {
  /** Identifies the item that is switched, if the same button is used for several: a date, for example. */
  itemKey?: string;
  /** `result` is undefined if the change was made, but its answer was lost. */
  successMessage?: (isOn: boolean, result?: Result) => Message | false;
  /** The title of the toast after a failure. The reason is shown below it. */
  errorTitle: string | ((isOn: boolean) => string);
  /** Called after a successful change. */
  close?: (isOn: boolean) => void;
}

/**
 * For a button that switches something on and off on the server. If a change fails, the data is loaded again,
 * since the change may have been made and only its answer lost. If it wasn't made, or this is still unknown,
 * `isOn` keeps its old value. So the next click repeats the change, and doesn't undo it.
 *
 *     const pin = useSavedToggle(comment.pinned, (pinned) => setPinned({ id, pinned }), { errorTitle: "Could not …" });
 */
export function useSavedToggle<Result>(
  isOn: boolean,
  change: (isOn: boolean) => Promise<Result>,
  { itemKey, successMessage, errorTitle, close }: SavedToggleOptions<Result>,
) {
  const latestIsOn = useRef(isOn);
  useLayoutEffect(() => {
    latestIsOn.current = isOn;
  });
  const [failedTry, setFailedTry] = useState<{ wanted: boolean; itemKey?: string }>();
  const shownIsOn = failedTry && failedTry.itemKey === itemKey ? !failedTry.wanted : isOn;

  const { save, isSaving } = useSaving(
    async (wanted: boolean) => {
      const result = await change(wanted).catch(async (error) => {
        await refreshVisibleQueries();
        // Waits until the loaded data is rendered, which updates `latestIsOn`.
        await new Promise((resolve) => setTimeout(resolve));
        if (latestIsOn.current === wanted) return undefined;
        if (mayHaveSucceeded(error)) setFailedTry({ wanted, itemKey });
        throw error;
      });
      setFailedTry(undefined);
      return { isOn: wanted, result };
    },
    {
      successMessage: (saved) => successMessage?.(saved.isOn, saved.result) ?? false,
      errorTitle: typeof errorTitle === "string" ? errorTitle : errorTitle(!shownIsOn),
      close: (saved) => close?.(saved.isOn),
    },
  );
  return { isOn: shownIsOn, toggle: () => save(!shownIsOn), isSaving };
}
