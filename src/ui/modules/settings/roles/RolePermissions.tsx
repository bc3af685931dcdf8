import { Lock } from "lucide-react";
import { useId } from "react";
import { grantableModules, permissionActions } from "@/contract/constants/permissions";
import { grantKey } from "@/rules/team/permissionOverrides";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { SectionCard } from "@/ui/kit/SectionCard";
import { actionLabel, PermissionMatrix } from "@/ui/modules/team/permissions/PermissionMatrix";
import { MODULE_META } from "@/ui/navigation/modules";

/** Some areas exist for rights alone, and two have names of their own here. */
const NAMED = {
  ...MODULE_META,
  timesheet: { label: "Time Sheet" },
  noticeManagement: { label: "Notice Management" },
  recurring: { label: "Recurring" },
  billing: { label: "Billing" },
  fileManager: { label: "File Manager" },
  salesDashboard: { label: "Sales Dashboard" },
};
const MODULES = grantableModules.map((id) => ({ id, label: NAMED[id].label }));
const HALF = Math.ceil(MODULES.length / 2);
const HALVES = [MODULES.slice(0, HALF), MODULES.slice(HALF)];

const keysOf = (module: string) => permissionActions.map((action) => grantKey({ module, action }));
const EVERY_KEY = grantableModules.flatMap(keysOf).sort();

interface RolePermissionsProps {
  granted: readonly string[];
  onChange: (granted: string[]) => void;
}

/** What a role may do in each module. What it grants beyond the matrix stays as it is, unless all is ticked or unticked. */
export function RolePermissions({ granted, onChange }: RolePermissionsProps) {
  const id = useId();
  const held = new Set(granted);
  const box = (keys: readonly string[]) => ({
    checked: keys.every((key) => held.has(key)),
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
          <Checkbox {...box(EVERY_KEY)} onCheckedChange={(isOn) => onChange(isOn ? EVERY_KEY : [])} id={id} />
          Select All
        </label>
      }
    >
      <div
        className={cn(
          "grid items-start border-faint border-t min-[1360px]:grid-cols-2 min-[1360px]:divide-x min-[1360px]:divide-faint",
          // Modules in which the role can do nothing step back.
          "[&_tbody>tr:not(:has([aria-checked=true]))>th]:font-normal [&_tbody>tr:not(:has([aria-checked=true]))>th]:text-subtle",
        )}
      >
        {HALVES.map((modules) => (
          <PermissionMatrix
            key={modules[0].id}
            modules={modules}
            actions={permissionActions}
            renderAllActionsCell={({ id: module, label }) => (
              <Checkbox {...box(keysOf(module))} aria-label={`Everything in ${label}`} />
            )}
            renderCell={({ id: module, label }, action) => (
              <Checkbox
                {...box([grantKey({ module, action })])}
                aria-label={`${actionLabel(action)} ${label}`}
              />
            )}
          />
        ))}
      </div>
    </SectionCard>
  );
}
