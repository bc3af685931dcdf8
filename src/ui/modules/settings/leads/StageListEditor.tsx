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
import { changeAtOnce } from "@/ui/modules/settings/changeAtOnce";
import { AddName } from "@/ui/modules/settings/lists/AddName";
import { RenameBox } from "@/ui/modules/settings/RenameBox";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { ReassignDialog } from "./ReassignDialog";

const LISTS = {
  stage: { setting: "lead_pipeline_stages", title: "Pipeline Stages", addLabel: "+ Add Stage" },
  status: { setting: "lead_statuses", title: "Lead Statuses", addLabel: "+ Add Status" },
} as const;

/** The stages or statuses of leads, in their order. */
export function StageListEditor({ field }: { field: keyof typeof LISTS }) {
  const { setting, title, addLabel } = LISTS[field];
  const query = useSettingQuery(setting);
  const change = (next: (rows: StageOption[]) => StageOption[]) => changeAtOnce(setting, next);

  // A drag passes many rows, and is saved once. It may end before its last step is drawn.
  const [dragged, setDragged] = useState<readonly StageOption[]>();
  const order = useRef<readonly StageOption[]>(undefined);
  const show = (next?: readonly StageOption[]) => {
    order.current = next;
    setDragged(next);
  };
  const rows = dragged ?? query.data ?? [];
  const place = (label: string, order: readonly StageOption[]) =>
    change((stored) => applyStagePosition(stored, label, order));
  const { draggingId, setRowRef, startDrag } = useRowReorder(
    (label, target) => {
      const now = order.current ?? query.data ?? [];
      const isPinned = now.some((row) => row.label === target && row.pinned);
      // Nothing is dropped on a pinned row: over one it is back in its old place.
      show(isPinned ? undefined : moveStage(now, label, target));
    },
    (label) => {
      if (order.current) place(label, order.current);
      show(undefined);
    },
  );
  /** The way without a mouse. */
  function moveByArrows(event: KeyboardEvent, index: number) {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const { label } = rows[index];
    let target = index + step;
    while (rows[target]?.pinned) target += step;
    const moved = moveStage(rows, label, rows[target]?.label ?? label);
    if (moved !== rows) place(label, moved);
  }

  const [renamed, setRenamed] = useState<string>();
  const [deleted, setDeleted] = useState<string>();
  const reassign = useReassignLeads().mutateAsync;
  const removal = useSaving(
    async ({ label, to }: { label: string; to?: string }) => {
      if (!to && (await hasLeads(field, label))) {
        setDeleted(label);
        return;
      }
      if (to) await reassign({ field, from: label, to });
      await changeSetting(setting, (stored) => stored.filter((row) => row.label !== label));
      setDeleted(undefined);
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
          <AddName
            place={title}
            label={addLabel}
            closesEmpty
            onAdd={(label) => change((stored) => addStage(stored, label))}
          />
        }
      >
        <ul>
          {rows.map(({ label, color, pinned }, index) => (
            <SettingsRow
              key={label}
              ref={setRowRef(label)}
              isFaded={label === draggingId}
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
                      onKeyDown={(event) => moveByArrows(event, index)}
                      className="grid size-6 shrink-0 cursor-grab touch-none place-items-center rounded-control text-ghost hover:text-muted"
                    >
                      <Icon icon={GripVertical} size={14} />
                    </button>
                  )}
                  <Place number={index + 1} color={color} />
                </>
              }
              title={
                label === renamed ? (
                  <RenameBox
                    label={`Name of the ${field}`}
                    name={label}
                    onEnd={(next) => {
                      setRenamed(undefined);
                      if (next) change((stored) => renameStage(stored, label, next));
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
                    <DropdownMenuItem onSelect={() => setRenamed(label)}>Rename</DropdownMenuItem>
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
      {deleted && (
        <ReassignDialog
          field={field}
          fromLabel={deleted}
          // Whoever has become no client isn't converted, and would count as such.
          options={rows.flatMap(({ label }) => ([deleted, CONVERTED_STAGE].includes(label) ? [] : label))}
          isMoving={removal.isSaving}
          onDone={(to) => removal.save({ label: deleted, to })}
          onClose={() => setDeleted(undefined)}
        />
      )}
    </QueryState>
  );
}

/** Where in its list a row stands, in the row's colour. */
const Place = ({ number, color }: { number: number; color: string }) => (
  <span
    className={cn(
      "flex h-6 shrink-0 items-center gap-1.5 rounded-full px-2 font-semibold text-tiny text-primary tabular-nums",
    )}
    style={{ background: `color-mix(in srgb, ${color} 14%, transparent)` }}
  >
    <span className="size-1.5 rounded-full" style={{ background: color }} />
    {number}
  </span>
);
