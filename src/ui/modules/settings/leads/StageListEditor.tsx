import { GripVertical, ListOrdered } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { CONVERTED_STAGE } from "@/contract/constants/leads";
import type { StageOption } from "@/contract/constants/settings";
import { addStage, applyStagePosition, moveStage, renameStage } from "@/rules/leads/stageList";
import { hasLeads, useReassignLeads } from "@/ui/data/leads";
import { changeSetting, useSettingQuery } from "@/ui/data/settings";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { useRowReorder } from "@/ui/kit/tables/useRowReorder";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { AddNameForm } from "@/ui/modules/settings/lists/AddNameForm";
import { RenameInput } from "@/ui/modules/settings/RenameInput";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { ReassignDialog } from "./ReassignDialog";

const LISTS = {
  stage: { setting: "lead_pipeline_stages", title: "Pipeline Stages", addLabel: "+ Add Stage" },
  status: { setting: "lead_statuses", title: "Lead Statuses", addLabel: "+ Add Status" },
} as const;

/** Edits the list of the leads' stages, or that of their statuses. */
export function StageListEditor({ field }: { field: keyof typeof LISTS }) {
  const { setting, title, addLabel } = LISTS[field];
  const query = useSettingQuery(setting);
  const changeStages = (applyChange: (rows: StageOption[]) => StageOption[]) =>
    changeSettingOrShowError(setting, applyChange);

  // While the user drags a row, its new position is only shown. It is saved when the row is dropped. That may happen
  // before React has rendered the last order, so the ref contains it too.
  const [draggedOrder, setDraggedOrder] = useState<readonly StageOption[]>();
  const latestDraggedOrder = useRef<readonly StageOption[]>(undefined);
  const showOrder = (newOrder?: readonly StageOption[]) => {
    latestDraggedOrder.current = newOrder;
    setDraggedOrder(newOrder);
  };
  const rows = draggedOrder ?? query.data ?? [];
  const saveStagePosition = (label: string, order: readonly StageOption[]) =>
    changeStages((stored) => applyStagePosition(stored, label, order));
  const { draggingId, setRowRef, startDrag } = useRowReorder(
    (label, target) => {
      const currentRows = latestDraggedOrder.current ?? query.data ?? [];
      const isPinned = currentRows.some((row) => row.label === target && row.pinned);
      // No row can take the place of a pinned one. While the user drags a row over a pinned one, it is shown at its
      // stored position.
      showOrder(isPinned ? undefined : moveStage(currentRows, label, target));
    },
    (label) => {
      if (latestDraggedOrder.current) saveStagePosition(label, latestDraggedOrder.current);
      showOrder(undefined);
    },
  );
  function moveByArrowKeys(event: KeyboardEvent, index: number) {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const { label } = rows[index];
    let targetIndex = index + step;
    while (rows[targetIndex]?.pinned) targetIndex += step;
    const newOrder = moveStage(rows, label, rows[targetIndex]?.label ?? label);
    if (newOrder !== rows) saveStagePosition(label, newOrder);
  }

  const [renamedLabel, setRenamedLabel] = useState<string>();
  const [deletedLabel, setDeletedLabel] = useState<string>();
  const reassign = useReassignLeads().mutateAsync;
  const removal = useSaving(
    async ({ label, to }: { label: string; to?: string }) => {
      if (!to && (await hasLeads(field, label))) {
        setDeletedLabel(label);
        return;
      }
      if (to) await reassign({ field, from: label, to });
      await changeSetting(setting, (stored) => stored.filter((row) => row.label !== label));
      setDeletedLabel(undefined);
      return label;
    },
    { successMessage: (label) => !!label && `"${label}" deleted`, errorTitle: "Could not delete" },
  );

  return (
    <QueryState query={query} noun={title.toLowerCase()}>
      <SettingsCard
        title={title}
        subtitle="Drag to reorder · defaults are pinned"
        icon={ListOrdered}
        actions={
          <AddNameForm
            listTitle={title}
            label={addLabel}
            closesIfEmpty
            onAdd={(label) => changeStages((stored) => addStage(stored, label))}
          />
        }
      >
        <ul>
          {rows.map(({ label, color, pinned }, index) => (
            <SettingsRow
              key={label}
              ref={setRowRef(label)}
              isDragged={label === draggingId}
              leading={
                <>
                  {pinned ? (
                    <span className="w-6 shrink-0" />
                  ) : (
                    <button
                      type="button"
                      aria-label={`Move ${label}`}
                      title="Drag to move, or use the arrow keys"
                      onPointerDown={startDrag(label)}
                      onKeyDown={(event) => moveByArrowKeys(event, index)}
                      className="grid size-6 shrink-0 cursor-grab touch-none place-items-center rounded-control text-ghost hover:text-muted"
                    >
                      <Icon icon={GripVertical} size={14} />
                    </button>
                  )}
                  <PositionBadge position={index + 1} color={color} />
                </>
              }
              title={
                label === renamedLabel ? (
                  <RenameInput
                    label={`Name of the ${field}`}
                    name={label}
                    onEnd={(newLabel) => {
                      setRenamedLabel(undefined);
                      if (newLabel) changeStages((stored) => renameStage(stored, label, newLabel));
                    }}
                  />
                ) : (
                  label
                )
              }
              trailing={
                pinned ? (
                  <Badge variant="purple">Default</Badge>
                ) : (
                  <MoreMenu label={`Actions for ${label}`} isInRow>
                    <DropdownMenuItem onSelect={() => setRenamedLabel(label)}>Rename</DropdownMenuItem>
                    <DropdownMenuItem
                      danger
                      disabled={removal.isSaving}
                      onSelect={() => removal.save({ label })}
                    >
                      Delete
                    </DropdownMenuItem>
                  </MoreMenu>
                )
              }
            />
          ))}
        </ul>
      </SettingsCard>
      {deletedLabel && (
        <ReassignDialog
          field={field}
          fromLabel={deletedLabel}
          // Only leads that have become clients may be in the stage "Converted".
          options={rows.flatMap(({ label }) =>
            [deletedLabel, CONVERTED_STAGE].includes(label) ? [] : label,
          )}
          isMoving={removal.isSaving}
          onDone={(to) => removal.save({ label: deletedLabel, to })}
          onClose={() => setDeletedLabel(undefined)}
        />
      )}
    </QueryState>
  );
}

/** A row's position in the list, such as 3, in the row's colour. */
const PositionBadge = ({ position, color }: { position: number; color: string }) => (
  <span
    className={cn(
      "flex h-6 shrink-0 items-center gap-1.5 rounded-full px-2 font-semibold text-tiny text-primary tabular-nums",
    )}
    style={{ background: `color-mix(in srgb, ${color} 14%, transparent)` }}
  >
    <span className="size-1.5 rounded-full" style={{ background: color }} />
    {position}
  </span>
);
