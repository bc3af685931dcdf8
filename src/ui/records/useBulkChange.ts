import { useState } from "react";
import type { LiveResource } from "@/contract/choices/liveResources";
import { showChangesOnce } from "@/ui/data/engine/liveRefresh";
import { formatNumber } from "@/ui/kit/numbers";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { counted } from "@/ui/kit/words";

interface BulkChange {
  /** What was done, as the title of the message at its end: "Marked active". */
  label: string;
  /** What it is called where it didn't work for all of them; else the label. */
  action?: string;
  /** What each of the records is: "client". */
  noun: string;
  /** What has become of them, unless they are "updated". */
  fate?: string;
  ids: readonly string[];
  change: (id: string) => Promise<unknown>;
  /** What is changed. */
  resource: LiveResource;
}

/**
 * Changes many records, one after another, and tells at the end how many worked. One that fails doesn't keep the
 * others from being changed, and what they touch loads again once.
 */
export function useBulkChange() {
  const [done, setDone] = useState<number>();

  async function run({
    label,
    action = label,
    noun,
    fate = "updated",
    ids,
    change,
    resource,
  }: BulkChange): Promise<void> {
    let succeeded = 0;
    const reasons = new Set<string>();
    await showChangesOnce(resource, async () => {
      for (const [index, id] of ids.entries()) {
        setDone(index);
        try {
          await change(id);
          succeeded += 1;
        } catch (error) {
          reasons.add(error instanceof Error ? error.message : "");
        }
      }
    });
    setDone(undefined);
    const failed = ids.length - succeeded;
    // Several would be too many to read.
    const [reason] = reasons.size === 1 ? reasons : [""];
    useToastStore.getState().push(
      failed === 0
        ? { title: label, body: `${counted(succeeded, noun)} ${fate}.`, tone: "success" }
        : {
            title: `${action} — partial failure`,
            body: `${formatNumber(succeeded)} succeeded, ${formatNumber(failed)} failed. ${reason}`.trim(),
            tone: "danger",
          },
    );
  }

  return {
    /** How many records it has come past, while it runs. */
    done,
    isRunning: done !== undefined,
    run,
  };
}
