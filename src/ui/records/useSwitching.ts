import { useLayoutEffect, useRef, useState } from "react";
import { mayBeMade } from "@/ui/data/engine/ApiError";
import { refreshShown } from "@/ui/data/engine/refresh";
import { type Message, useSaving } from "./useSaving";

interface SwitchingOptions<Result> {
  /** What is switched, where the same button comes to serve another: a day, say. */
  of?: string;
  /** What the user reads when it is done. There is no result when the answer got lost. */
  done?: (isOn: boolean, result?: Result) => Message | false;
  /** The title above the reason when it fails. */
  failed: string | ((isOn: boolean) => string);
  close?: (isOn: boolean) => void;
}

/**
 * For what one press switches on and the next one off. An answer may get lost though the change was made, so what is
 * shown loads again before the user reads that it failed: if it stands as he wants it, it is done. If not, `isOn` stays
 * as he has read it, whatever is heard later. His next press then asks for the same again, not for the opposite.
 *
 *     const pin = useSwitching(comment.pinned, (pinned) => setPinned({ id, pinned }), { failed: "Could not …" });
 */
export function useSwitching<Result>(
  isOn: boolean,
  change: (isOn: boolean) => Promise<Result>,
  { of, done, failed, close }: SwitchingOptions<Result>,
) {
  const stands = useRef(isOn);
  useLayoutEffect(() => {
    stands.current = isOn;
  });
  const [missed, setMissed] = useState<{ wanted: boolean; of?: string }>();
  const shown = missed && missed.of === of ? !missed.wanted : isOn;

  const { save, isSaving } = useSaving(
    async (wanted: boolean) => {
      const result = await change(wanted).catch(async (error) => {
        await refreshShown();
        // What was loaded is drawn in this turn.
        await new Promise((resolve) => setTimeout(resolve));
        if (stands.current === wanted) return undefined;
        if (mayBeMade(error)) setMissed({ wanted, of });
        throw error;
      });
      setMissed(undefined);
      return { isOn: wanted, result };
    },
    {
      done: (made) => done?.(made.isOn, made.result) ?? false,
      failed: typeof failed === "string" ? failed : failed(!shown),
      close: (made) => close?.(made.isOn),
    },
  );
  return { isOn: shown, press: () => save(!shown), isSaving };
}
