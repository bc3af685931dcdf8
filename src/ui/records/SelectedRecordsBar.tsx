import { type ReactNode, useState } from "react";
import type { LiveResource } from "@/contract/constants/liveResources";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { capitalize, pluralize } from "@/ui/kit/text";
import { SelectionBar, SelectionButton } from "./SelectionBar";
import { useBulkChange } from "./useBulkChange";

interface BulkActions {
  isRunning: boolean;
  /** Calls `changeOne` for each selected record. `label` is the title of the toast at the end: "Marked active". */
  changeAll: (
    label: string,
    changeOne: (id: string) => Promise<unknown>,
    resource?: LiveResource,
  ) => Promise<void>;
}

interface SelectedRecordsBarProps {
  /** For example "client". */
  noun: string;
  resource: LiveResource;
  ids: string[];
  onClear: () => void;
  setStatus: (id: string, status: "Active" | "Inactive") => Promise<unknown>;
  deleteRecord: (id: string) => Promise<unknown>;
  /** The list from which deleted records disappear, such as "client list". */
  listName: string;
  /** Further `SelectionButton`s. */
  children?: (bulk: BulkActions) => ReactNode;
}

/** Marks all selected records as active or inactive, or deletes them. */
export function SelectedRecordsBar({
  noun,
  resource,
  ids,
  onClear,
  setStatus,
  deleteRecord,
  listName,
  children,
}: SelectedRecordsBarProps) {
  const [isDeleting, setIsDeleting] = useState(false);
  const { processedCount, isRunning, run } = useBulkChange();
  const changeAll: BulkActions["changeAll"] = async (successTitle, changeOne, changed = resource) => {
    await run({ successTitle, noun, ids, changeOne: changeOne, resource: changed });
    onClear();
  };

  return (
    <>
      <SelectionBar count={ids.length} processedCount={processedCount} onClear={onClear}>
        {children?.({ isRunning, changeAll })}
        <SelectionButton
          disabled={isRunning}
          onClick={() => changeAll("Marked active", (id) => setStatus(id, "Active"))}
        >
          Mark Active
        </SelectionButton>
        <SelectionButton
          disabled={isRunning}
          onClick={() => changeAll("Marked inactive", (id) => setStatus(id, "Inactive"))}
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
          title={`Delete ${pluralize(ids.length, noun)}?`}
          description={`They will be removed from the ${listName}. This can't be undone.`}
          confirmLabel="Delete"
          // Not awaited: the dialog closes immediately, and the bar shows the progress.
          onConfirm={() => {
            changeAll(`${capitalize(noun)}s deleted`, deleteRecord);
          }}
        />
      )}
    </>
  );
}
