import { useState } from "react";
import type { LiveResource } from "@/contract/constants/liveResources";
import { runAndRefreshOnce } from "@/ui/data/api/liveRefresh";
import { formatNumber } from "@/ui/kit/numbers";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { pluralize } from "@/ui/kit/text";

interface BulkChange {
  /** The title of the toast at the end, such as "Marked active". */
  successTitle: string;
  /** Used in the toast's title if some changes have failed. Defaults to `successTitle`. */
  failureTitle?: string;
  /** What the records are, such as "client". */
  noun: string;
  /** What has happened to the records, such as "deleted". Defaults to "updated". */
  outcome?: string;
  ids: readonly string[];
  changeOne: (id: string) => Promise<unknown>;
  /** The resource whose data is refreshed at the end. */
  resource: LiveResource;
}

/**
 * Changes many records one after another, even if some changes fail. At the end, refreshes the screens once and
 * shows how many changes have succeeded.
 */
export function useBulkChange() {
  const [processedCount, setProcessedCount] = useState<number>();

  async function run({
    successTitle,
    failureTitle = successTitle,
    noun,
    outcome = "updated",
    ids,
    changeOne,
    resource,
  }: BulkChange): Promise<void> {
    let succeeded = 0;
    const reasons = new Set<string>();
    await runAndRefreshOnce(resource, async () => {
      for (const [index, id] of ids.entries()) {
        setProcessedCount(index);
        try {
          await changeOne(id);
          succeeded += 1;
        } catch (error) {
          reasons.add(error instanceof Error ? error.message : "");
        }
      }
    });
    setProcessedCount(undefined);
    const failed = ids.length - succeeded;
    // The reason is only shown if it is the same for all failures.
    const [reason] = reasons.size === 1 ? reasons : [""];
    useToastStore.getState().push(
      failed === 0
        ? { title: successTitle, body: `${pluralize(succeeded, noun)} ${outcome}.`, tone: "success" }
        : {
            title: `${failureTitle} — partial failure`,
            body: `${formatNumber(succeeded)} succeeded, ${formatNumber(failed)} failed. ${reason}`.trim(),
            tone: "danger",
          },
    );
  }

  return {
    /** The number of records processed so far. Undefined if no change is running. */
    processedCount,
    isRunning: processedCount !== undefined,
    run,
  };
}
