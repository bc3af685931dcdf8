import { type ReactNode, useState } from "react";
import type { LiveResource } from "@/contract/choices/liveResources";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { capitalized, counted } from "@/ui/kit/words";
import { SelectionBar, SelectionButton } from "./SelectionBar";
import { useBulkChange } from "./useBulkChange";

interface Bulk {
  isRunning: boolean;
  /** Changes each of the records. The label is the title of the message at the end: "Marked active". */
  change: (
    label: string,
    changeOne: (id: string) => Promise<unknown>,
    resource?: LiveResource,
  ) => Promise<void>;
}

interface SelectedRecordsBarProps {
  /** "client" */
  noun: string;
  resource: LiveResource;
  ids: string[];
  onClear: () => void;
  mark: (id: string, status: "Active" | "Inactive") => Promise<unknown>;
  remove: (id: string) => Promise<unknown>;
  /** Where they are gone from when they are deleted: "client list". */
  place: string;
  /** What else can be done with them: `SelectionButton`s. */
  children?: (bulk: Bulk) => ReactNode;
}

/** Marks all selected records active or inactive, or deletes them. */
export function SelectedRecordsBar({
  noun,
  resource,
  ids,
  onClear,
  mark,
  remove,
  place,
  children,
}: SelectedRecordsBarProps) {
  const [isDeleting, setIsDeleting] = useState(false);
  const { done, isRunning, run } = useBulkChange();
  const change: Bulk["change"] = async (label, changeOne, changed = resource) => {
    await run({ label, noun, ids, change: changeOne, resource: changed });
    onClear();
  };

  return (
    <>
      <SelectionBar count={ids.length} done={done} onClear={onClear}>
        {children?.({ isRunning, change })}
        <SelectionButton
          disabled={isRunning}
          onClick={() => change("Marked active", (id) => mark(id, "Active"))}
        >
          Mark Active
        </SelectionButton>
        <SelectionButton
          disabled={isRunning}
          onClick={() => change("Marked inactive", (id) => mark(id, "Inactive"))}
        >
          Mark Inactive
        </SelectionButton>
        <SelectionButton variant="danger" disabled={isRunning} onClick={() => setIsDeleting(true)}>
          Delete
        </SelectionButton>
      </SelectionBar>
      {isDeleting && (
        <ConfirmDialog
          onClose={() => setIsDeleting(false)}
          tone="danger"
          title={`Delete ${counted(ids.length, noun)}?`}
          description={`They will be removed from the ${place}. This can't be undone.`}
          confirmLabel="Delete"
          // The question closes at once: the bar shows that the work goes on.
          onConfirm={() => {
            change(`${capitalized(noun)}s deleted`, remove);
          }}
        />
      )}
    </>
  );
}
