import { Dialog } from "radix-ui";
import { Fragment, useEffect, useRef, useSyncExternalStore } from "react";
import { MODULES, type ModuleId, moduleIds } from "@/contract/constants/permissions";
import { usePermissions } from "@/ui/data/authStore";
import { cn } from "@/ui/kit/cn";
import { confirmLeave } from "@/ui/kit/overlays/confirmLeave";
import { Modal } from "@/ui/kit/overlays/Modal";
import { MODULE_HUE, MODULE_META } from "@/ui/navigation/modules";
import { openModule, useShellStore } from "@/ui/navigation/shellStore";
import { NavButton } from "./NavButton";
import { RegistersGroup } from "./RegistersGroup";

const PRIMARY_MODULES = moduleIds.filter((module) => MODULES[module].sidebar === "main");
const REGISTER_MODULES = moduleIds.filter((module) => MODULES[module].sidebar === "registers");
/** The registers are shown after this module, or last if the user can't see this module. */
const REGISTERS_AFTER: ModuleId = "invoices";

/** In a narrow window, the open sidebar covers the page. Beside the page, there isn't enough space. */
const NARROW_WINDOW_QUERY = matchMedia("(max-width: 1199px)");

function subscribeToWindowWidth(onChange: () => void) {
  const handleChange = () => {
    // Otherwise an open sidebar would suddenly cover the page.
    if (NARROW_WINDOW_QUERY.matches) useShellStore.setState({ sidebarCollapsed: true });
    onChange();
  };
  NARROW_WINDOW_QUERY.addEventListener("change", handleChange);
  return () => NARROW_WINDOW_QUERY.removeEventListener("change", handleChange);
}

/** The sidebar, with the main modules and the registers that the user may see. */
export function SidebarNav() {
  const isNarrow = useSyncExternalStore(subscribeToWindowWidth, () => NARROW_WINDOW_QUERY.matches);
  const collapsed = useShellStore((store) => store.sidebarCollapsed);
  const close = () => useShellStore.setState({ sidebarCollapsed: true });
  return (
    <>
      <ModuleButtons collapsed={collapsed || isNarrow} onOpen={openModule} />
      {isNarrow && !collapsed && (
        <Modal position="left" onClose={close} aria-describedby={undefined}>
          <Dialog.Title className="sr-only">Workspace</Dialog.Title>
          <ModuleButtons
            collapsed={false}
            onOpen={(module) => {
              close();
              // The shortcut Ctrl B opens the sidebar even above a dialog, which may have unsaved text.
              confirmLeave(() => openModule(module));
            }}
          />
        </Modal>
      )}
    </>
  );
}

interface ModuleButtonsProps {
  collapsed: boolean;
  onOpen: (module: ModuleId) => void;
}

function ModuleButtons({ collapsed, onOpen }: ModuleButtonsProps) {
  const { can, isModuleEnabled } = usePermissions();
  const activeModule = useShellStore((store) => store.activeModule);

  // In a low window, the active module's button may be outside of the visible area, for example if the module was
  // opened by a link.
  const nav = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the active button changes with the module
  useEffect(() => {
    nav.current?.querySelector("[aria-current]")?.scrollIntoView({ block: "nearest" });
  }, [activeModule]);

  const isVisible = (module: ModuleId) => can(module, "view") && isModuleEnabled(module);
  const modules = PRIMARY_MODULES.filter(isVisible);
  const registers = REGISTER_MODULES.filter(isVisible);
  const moduleBeforeRegisters = modules.includes(REGISTERS_AFTER) ? REGISTERS_AFTER : modules.at(-1);
  const registersGroup = registers.length > 0 && (
    <RegistersGroup modules={registers} collapsed={collapsed} activeModule={activeModule} onOpen={onOpen} />
  );
  return (
    <nav
      ref={nav}
      aria-label="Workspace"
      className={cn(
        "flex h-full shrink-0 flex-col gap-0.5 overflow-y-auto overflow-x-hidden bg-chrome px-2 py-3 text-chrome-muted motion-safe:transition-[width] motion-safe:duration-150 [&::-webkit-scrollbar]:hidden",
        collapsed ? "w-22" : "w-62",
      )}
    >
      <p
        className={cn(
          "mb-1 font-semibold uppercase tracking-[0.06em]",
          collapsed ? "text-center text-[9.5px] leading-4" : "px-3 text-micro",
        )}
      >
        Workspace
      </p>
      {modules.map((module) => (
        <Fragment key={module}>
          <NavButton
            {...MODULE_META[module]}
            hue={MODULE_HUE[module]}
            collapsed={collapsed}
            isActive={module === activeModule}
            onClick={() => onOpen(module)}
          />
          {module === moduleBeforeRegisters && registersGroup}
        </Fragment>
      ))}
      {modules.length === 0 && registersGroup}
    </nav>
  );
}
