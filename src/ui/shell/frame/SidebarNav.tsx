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
/** The registers stand after this module, or last when it isn't shown. */
const REGISTERS_AFTER: ModuleId = "invoices";

/** In such a window an open sidebar would leave the page too little room. */
const NARROW = matchMedia("(max-width: 1199px)");

function followWidth(onChange: () => void) {
  const follow = () => {
    // It would come to lie over the page by itself.
    if (NARROW.matches) useShellStore.setState({ sidebarCollapsed: true });
    onChange();
  };
  NARROW.addEventListener("change", follow);
  return () => NARROW.removeEventListener("change", follow);
}

/** The firm's main modules, as far as the user may see them. In a narrow window it opens over the page. */
export function SidebarNav() {
  const isNarrow = useSyncExternalStore(followWidth, () => NARROW.matches);
  const collapsed = useShellStore((store) => store.sidebarCollapsed);
  const close = () => useShellStore.setState({ sidebarCollapsed: true });
  return (
    <>
      <Modules collapsed={collapsed || isNarrow} onOpen={openModule} />
      {isNarrow && !collapsed && (
        <Modal position="left" onClose={close} aria-describedby={undefined}>
          <Dialog.Title className="sr-only">Workspace</Dialog.Title>
          <Modules
            collapsed={false}
            onOpen={(module) => {
              close();
              // Its key opens it above a dialog as well.
              confirmLeave(() => openModule(module));
            }}
          />
        </Modal>
      )}
    </>
  );
}

interface ModulesProps {
  collapsed: boolean;
  onOpen: (module: ModuleId) => void;
}

function Modules({ collapsed, onOpen }: ModulesProps) {
  const { can, isModuleEnabled } = usePermissions();
  const activeModule = useShellStore((store) => store.activeModule);

  // In a short window its entry may be out of sight, when other ways led to it.
  const nav = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another entry is the active one
  useEffect(() => {
    nav.current?.querySelector("[aria-current]")?.scrollIntoView({ block: "nearest" });
  }, [activeModule]);

  const isVisible = (module: ModuleId) => can(module, "view") && isModuleEnabled(module);
  const modules = PRIMARY_MODULES.filter(isVisible);
  const registers = REGISTER_MODULES.filter(isVisible);
  const beforeRegisters = modules.includes(REGISTERS_AFTER) ? REGISTERS_AFTER : modules.at(-1);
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
          {module === beforeRegisters && registersGroup}
        </Fragment>
      ))}
      {modules.length === 0 && registersGroup}
    </nav>
  );
}
