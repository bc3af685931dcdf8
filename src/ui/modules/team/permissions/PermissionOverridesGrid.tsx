import { MODULES, moduleIds, type PermissionAction } from "@/contract/constants/permissions";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { type CellState, cellState, cycleCell, type RoleDefaults } from "@/rules/team/permissionOverrides";
import { Badge } from "@/ui/kit/Badge";
import { MODULE_META } from "@/ui/navigation/modules";
import { actionLabel, PermissionMatrix } from "./PermissionMatrix";

/** Some have names of their own here. */
const NAMED = {
  ...MODULE_META,
  task: { label: "Tasks" },
  dsc: { label: "DSC Register" },
  license: { label: "Licences" },
  documents: { label: "Documents" },
};
const OVERRIDE_MODULES = moduleIds
  .filter((id) => MODULES[id].rights === "people")
  .map((id) => ({ id, label: NAMED[id].label }));
const OVERRIDE_ACTIONS: PermissionAction[] = ["view", "edit"];

const CELLS = {
  grant: { label: "Grant", variant: "success" },
  revoke: { label: "Revoke", variant: "danger" },
  blank: { label: "—", variant: "neutral" },
} as const;

/** One of its cells, with what stands there: “View Clients” to “Revoke”. */
export function cellInWords(key: string, override: PermissionOverrideEntry | null): string {
  const [id, action] = key.split(":");
  const module = OVERRIDE_MODULES.find((other) => other.id === id)?.label ?? id;
  return `“${actionLabel(action as PermissionAction)} ${module}” to “${CELLS[override?.effect ?? "blank"].label}”`;
}

interface PermissionOverridesGridProps {
  value: readonly PermissionOverrideEntry[];
  onChange: (overrides: PermissionOverrideEntry[]) => void;
  roleDefaults?: RoleDefaults;
  disabled?: boolean;
}

/** What one member may do more, or less, than his role says. A click changes a cell. */
export const PermissionOverridesGrid = ({
  value,
  onChange,
  roleDefaults = {},
  disabled,
}: PermissionOverridesGridProps) => (
  <PermissionMatrix
    modules={OVERRIDE_MODULES}
    actions={OVERRIDE_ACTIONS}
    cell={({ id: module, label }, action) => (
      <OverrideButton
        name={`${actionLabel(action)} ${label}`}
        shown={cellState(value, { module, action }, roleDefaults)}
        disabled={disabled}
        onClick={() => onChange(cycleCell(value, { module, action }, roleDefaults))}
      />
    )}
  />
);

interface OverrideButtonProps {
  name: string;
  shown: CellState;
  disabled?: boolean;
  onClick: () => void;
}

function OverrideButton({ name, shown, disabled, onClick }: OverrideButtonProps) {
  const { label, variant } = CELLS[shown.state];
  const scope = shown.state === "grant" && shown.scope;
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onClick}
      className="relative flex h-11 min-w-16 flex-col items-center justify-center rounded-control px-2 enabled:hover:bg-search disabled:cursor-not-allowed"
    >
      <span className="sr-only">{name}:</span>
      <Badge variant={variant}>{label}</Badge>
      {scope && <span className="text-micro text-subtle">{scope}</span>}
    </button>
  );
}
