import { MODULES, moduleIds, type PermissionAction } from "@/contract/constants/permissions";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { type CellState, cellState, cycleCell, type RoleDefaults } from "@/rules/team/permissionOverrides";
import { Badge } from "@/ui/kit/Badge";
import { MODULE_META } from "@/ui/navigation/modules";
import { actionLabel, PermissionMatrix } from "./PermissionMatrix";

/** Some modules have a different name in this grid than in the sidebar. */
const MODULE_LABELS = {
  ...MODULE_META,
  task: { label: "Tasks" },
  dsc: { label: "DSC Register" },
  license: { label: "Licences" },
  documents: { label: "Documents" },
};
const OVERRIDE_MODULES = moduleIds
  .filter((id) => MODULES[id].rights === "people")
  .map((id) => ({ id, label: MODULE_LABELS[id].label }));
const OVERRIDE_ACTIONS: PermissionAction[] = ["view", "edit"];

const CELL_BADGE = {
  grant: { label: "Grant", variant: "success" },
  revoke: { label: "Revoke", variant: "danger" },
  blank: { label: "—", variant: "neutral" },
} as const;

/** Describes an override, such as “View Clients” to “Revoke”. `key` is the permission's key, such as "clients:view". */
export function describeOverride(key: string, override: PermissionOverrideEntry | null): string {
  const [id, action] = key.split(":");
  const module = OVERRIDE_MODULES.find((other) => other.id === id)?.label ?? id;
  return `“${actionLabel(action as PermissionAction)} ${module}” to “${CELL_BADGE[override?.effect ?? "blank"].label}”`;
}

interface PermissionOverridesGridProps {
  value: readonly PermissionOverrideEntry[];
  onChange: (overrides: PermissionOverrideEntry[]) => void;
  roleDefaults?: RoleDefaults;
  disabled?: boolean;
}

/**
 * Grants or revokes permissions for a single staff member, whatever their role defines. Each click on a permission
 * switches to its next state.
 */
export const PermissionOverridesGrid = ({
  value,
  onChange,
  roleDefaults = {},
  disabled,
}: PermissionOverridesGridProps) => (
  <PermissionMatrix
    modules={OVERRIDE_MODULES}
    actions={OVERRIDE_ACTIONS}
    renderCell={({ id: module, label }, action) => (
      <OverrideButton
        permissionName={`${actionLabel(action)} ${label}`}
        permission={cellState(value, { module, action }, roleDefaults)}
        disabled={disabled}
        onClick={() => onChange(cycleCell(value, { module, action }, roleDefaults))}
      />
    )}
  />
);

interface OverrideButtonProps {
  permissionName: string;
  permission: CellState;
  disabled?: boolean;
  onClick: () => void;
}

function OverrideButton({ permissionName, permission, disabled, onClick }: OverrideButtonProps) {
  const { label, variant } = CELL_BADGE[permission.state];
  const scope = permission.state === "grant" && permission.scope;
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onClick}
      className="relative flex h-11 min-w-16 flex-col items-center justify-center rounded-control px-2 enabled:hover:bg-search disabled:cursor-not-allowed"
    >
      <span className="sr-only">{permissionName}:</span>
      <Badge variant={variant}>{label}</Badge>
      {scope && <span className="text-micro text-subtle">{scope}</span>}
    </button>
  );
}
