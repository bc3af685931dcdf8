import type { ModuleId } from "@/contract/choices/permissions";
import { usePermissions } from "@/ui/data/authStore";
import { MODULE_META } from "@/ui/shell/navigation";
import { openModule } from "@/ui/shell/shellStore";

const PRIMARY_MODULES: readonly ModuleId[] = [
  "home",
  "leads",
  "clients",
  "clientGroups",
  "services",
  "task",
  "invoices",
  "secretarial",
  "team",
  "reports",
  "visitors",
];

/** The firm's main modules, as far as the user may see them. */
export function SidebarNav() {
  const { can, isModuleEnabled } = usePermissions();

  const isVisible = (module: ModuleId) => can(module, "view") && isModuleEnabled(module);
  return (
    <nav aria-label="Workspace" className="w-22 shrink-0 overflow-y-auto bg-chrome px-2 py-3">
      {PRIMARY_MODULES.filter(isVisible).map((module) => (
        <button
          key={module}
          type="button"
          onClick={() => openModule(module)}
          className="block text-chrome-muted"
        >
          {MODULE_META[module].label}
        </button>
      ))}
    </nav>
  );
}
