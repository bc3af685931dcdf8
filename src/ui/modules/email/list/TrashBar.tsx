import type { EmailMessage } from "@/contract/emailMessages";
import { usePermanentlyDeleteEmails, useRestoreEmails } from "@/ui/data/email";
import { Button } from "@/ui/kit/Button";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { pluralize } from "@/ui/kit/text";
import { useSaving } from "@/ui/records/useSaving";

interface TrashBarProps {
  visibleMessages: EmailMessage[];
  /** Includes selected messages that the quick filter hides. */
  selectedIds: string[];
  onSelect: (ids: string[]) => void;
  /** Called after messages were restored or deleted. */
  onMoved: (ids: string[]) => void;
}

/** Restores or permanently deletes the selected messages in "Trash". */
export function TrashBar({ visibleMessages, selectedIds, onSelect, onMoved }: TrashBarProps) {
  const restoring = useSaving(useRestoreEmails().mutateAsync, {
    successMessage: (ids) => `${pluralize(ids.length, "message")} restored`,
    errorTitle: "Could not restore all selected messages",
    close: onMoved,
  });
  const deleting = useSaving(usePermanentlyDeleteEmails().mutateAsync, {
    successMessage: (ids) => `${pluralize(ids.length, "message")} deleted forever`,
    errorTitle: "Could not delete all selected messages",
    close: onMoved,
  });
  const isBusy = restoring.isSaving || deleting.isSaving;
  const count = selectedIds.length;
  return (
    <div className="flex h-11 shrink-0 items-center gap-2 border-faint border-b px-4 text-control">
      <Checkbox
        aria-label="Select all"
        checked={count === visibleMessages.length || (count > 0 && "indeterminate")}
        onCheckedChange={(isSelected) => onSelect(isSelected ? visibleMessages.map(({ id }) => id) : [])}
      />
      {count === 0 ? (
        <span className="ml-1 text-subtle">Select messages to restore or delete</span>
      ) : (
        <>
          <span className="ml-1 min-w-0 flex-1 truncate text-secondary">{count} selected</span>
          <Button size="sm" disabled={isBusy} onClick={() => restoring.save(selectedIds)}>
            Restore
          </Button>
          <Button size="sm" variant="danger" disabled={isBusy} onClick={() => deleting.save(selectedIds)}>
            Delete forever
          </Button>
        </>
      )}
    </div>
  );
}
