import type { EmailMessage } from "@/contract/emailMessages";
import { usePermanentlyDeleteEmails, useRestoreEmails } from "@/ui/data/email";
import { Button } from "@/ui/kit/Button";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { pluralize } from "@/ui/kit/text";
import { useSaving } from "@/ui/records/useSaving";

interface TrashBarProps {
  visible: EmailMessage[];
  /** Also those that a filter hides. */
  tickedIds: string[];
  onTick: (ids: string[]) => void;
  /** Once they are no longer there. */
  onSorted: (ids: string[]) => void;
}

/** Brings several mails back from "Trash", or ends them. */
export function TrashBar({ visible, tickedIds, onTick, onSorted }: TrashBarProps) {
  const restoring = useSaving(useRestoreEmails().mutateAsync, {
    successMessage: (ids) => `${pluralize(ids.length, "message")} restored`,
    errorTitle: "Could not restore all selected messages",
    close: onSorted,
  });
  const destroying = useSaving(usePermanentlyDeleteEmails().mutateAsync, {
    successMessage: (ids) => `${pluralize(ids.length, "message")} deleted forever`,
    errorTitle: "Could not delete all selected messages",
    close: onSorted,
  });
  const isBusy = restoring.isSaving || destroying.isSaving;
  const count = tickedIds.length;
  return (
    <div className="flex h-11 shrink-0 items-center gap-2 border-faint border-b px-4 text-control">
      <Checkbox
        aria-label="Select all"
        checked={count === visible.length || (count > 0 && "indeterminate")}
        onCheckedChange={(isTicked) => onTick(isTicked ? visible.map(({ id }) => id) : [])}
      />
      {count === 0 ? (
        <span className="ml-1 text-subtle">Select messages to restore or delete</span>
      ) : (
        <>
          <span className="ml-1 min-w-0 flex-1 truncate text-secondary">{count} selected</span>
          <Button size="sm" disabled={isBusy} onClick={() => restoring.save(tickedIds)}>
            Restore
          </Button>
          <Button size="sm" variant="danger" disabled={isBusy} onClick={() => destroying.save(tickedIds)}>
            Delete forever
          </Button>
        </>
      )}
    </div>
  );
}
