import { Lock } from "lucide-react";
import { useId } from "react";
import { grantableModules, permissionActions } from "@/contract/constants/permissions";
import { grantKey } from "@/rules/team/permissionOverrides";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { SectionCard } from "@/ui/kit/SectionCard";
import { actionLabel, PermissionMatrix } from "@/ui/modules/team/permissions/PermissionMatrix";
import { MODULE_META } from "@/ui/navigation/modules";

/** The modules, and areas that only exist as permissions. Two modules have another label here. */
const LABELED_AREAS = {
  ...MODULE_META,
  timesheet: { label: "Time Sheet" },
  noticeManagement: { label: "Notice Management" },
  recurring: { label: "Recurring" },
  billing: { label: "Billing" },
  fileManager: { label: "File Manager" },
  salesDashboard: { label: "Sales Dashboard" },
};
const MODULES = grantableModules.map((id) => ({ id, label: LABELED_AREAS[id].label }));
const HALF_LENGTH = Math.ceil(MODULES.length / 2);
const MODULE_HALVES = [MODULES.slice(0, HALF_LENGTH), MODULES.slice(HALF_LENGTH)];

const listModuleGrantKeys = (module: string) =>
  permissionActions.map((action) => grantKey({ module, action }));
const ALL_GRANT_KEYS = grantableModules.flatMap(listModuleGrantKeys).sort();

interface RolePermissionsProps {
  granted: readonly string[];
  onChange: (granted: string[]) => void;
}

/**
 * The permissions that a role grants in each module. `granted` may contain permissions that this version of the app
 * doesn't know. They stay granted until the user clicks "Select All", which replaces the whole list.
 */
export function RolePermissions({ granted, onChange }: RolePermissionsProps) {
  const id = useId();
  const grantedKeys = new Set(granted);
  const checkboxProps = (keys: readonly string[]) => ({
    checked: keys.every((key) => grantedKeys.has(key)),
    onCheckedChange: (isOn: boolean) =>
      onChange([...granted.filter((key) => !keys.includes(key)), ...(isOn ? keys : [])].sort()),
  });

  return (
    <SectionCard
      title="Role Permissions"
      subtitle="Tick what this role can do in each module"
      icon={Lock}
      hue="orange"
      className="min-w-fit shrink-0"
      actions={
        <label htmlFor={id} className="flex items-center gap-2 pr-1 font-medium text-secondary">
          <Checkbox
            {...checkboxProps(ALL_GRANT_KEYS)}
            onCheckedChange={(isOn) => onChange(isOn ? ALL_GRANT_KEYS : [])}
            id={id}
          />
          Select All
        </label>
      }
    >
      <div
        className={cn(
          "grid items-start border-faint border-t min-[1360px]:grid-cols-2 min-[1360px]:divide-x min-[1360px]:divide-faint",
          // Modules without any permission have a lighter label.
          "[&_tbody>tr:not(:has([aria-checked=true]))>th]:font-normal [&_tbody>tr:not(:has([aria-checked=true]))>th]:text-subtle",
        )}
      >
        {MODULE_HALVES.map((modules) => (
          <PermissionMatrix
            key={modules[0].id}
            modules={modules}
            actions={permissionActions}
            renderAllActionsCell={({ id: module, label }) => (
              <Checkbox
                {...checkboxProps(listModuleGrantKeys(module))}
                aria-label={`Everything in ${label}`}
              />
            )}
            renderCell={({ id: module, label }, action) => (
              <Checkbox
                {...checkboxProps([grantKey({ module, action })])}
                aria-label={`${actionLabel(action)} ${label}`}
              />
            )}
          />
        ))}
      </div>
    </SectionCard>
  );
}
