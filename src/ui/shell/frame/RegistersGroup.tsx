import { ChevronRight, LayoutGrid } from "lucide-react";
import { Popover } from "radix-ui";
import { type PointerEvent, useEffect, useRef, useState } from "react";
import type { ModuleId } from "@/contract/constants/permissions";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { MODULE_HUE, MODULE_META } from "@/ui/navigation/modules";
import { NavButton } from "./NavButton";

/** Gives the user time to move the pointer from the button to the flyout. */
const CLOSE_DELAY_MS = 150;

interface RegistersGroupProps {
  modules: readonly ModuleId[];
  collapsed: boolean;
  activeModule: ModuleId;
  onOpen: (module: ModuleId) => void;
}

/** The sidebar's button for all registers. It opens a flyout with a button for each register. */
export function RegistersGroup({ modules, collapsed, activeModule, onOpen }: RegistersGroupProps) {
  const [isOpen, setIsOpen] = useState(false);
  const isRegisterActive = modules.includes(activeModule);
  const entryButton = useRef<HTMLButtonElement>(null);
  const flyout = useRef<HTMLDivElement>(null);
  const closeTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(closeTimer.current), []);

  const handleOpenChange = (open: boolean) => {
    clearTimeout(closeTimer.current);
    // If the focus is outside of the closing flyout, it stays there.
    if (!open && flyout.current?.contains(document.activeElement)) entryButton.current?.focus();
    setIsOpen(open);
  };
  const hoverHandlers = {
    // `onPointerEnter` would also open the flyout when a dialog above a resting pointer closes.
    onPointerMove: ({ pointerType }: PointerEvent) => pointerType === "mouse" && handleOpenChange(true),
    onPointerLeave: ({ pointerType }: PointerEvent) => {
      if (pointerType === "mouse")
        closeTimer.current = setTimeout(() => handleOpenChange(false), CLOSE_DELAY_MS);
    },
  };

  return (
    <Popover.Root open={isOpen} onOpenChange={handleOpenChange}>
      <Popover.Trigger
        asChild
        // The mouse has already opened the flyout by hovering, so a click must not close it.
        onClick={(event) => {
          if ((event.nativeEvent as globalThis.PointerEvent).pointerType === "mouse") event.preventDefault();
        }}
      >
        <NavButton
          ref={entryButton}
          icon={LayoutGrid}
          label="Registers"
          hue="amber"
          collapsed={collapsed}
          isActive={isOpen || isRegisterActive}
          aria-current={isRegisterActive ? "page" : undefined}
          {...hoverHandlers}
        >
          {!collapsed && <Icon icon={ChevronRight} size={14} className="ml-auto" />}
        </NavButton>
      </Popover.Trigger>
      {/* Isn't rendered in a portal, so that the Tab key moves the focus from the button into the flyout. */}
      <Popover.Content
        ref={flyout}
        aria-label="Registers"
        side="right"
        align="start"
        sideOffset={10}
        {...POPUP_PROPS}
        onOpenAutoFocus={(event) => event.preventDefault()}
        onCloseAutoFocus={(event) => event.preventDefault()}
        className="z-10 w-57.5 rounded-card border border-popover bg-card p-1.5 text-body shadow-popover outline-none"
        {...hoverHandlers}
      >
        <p className="px-2.5 pt-1.5 pb-1 font-bold text-fainter text-micro uppercase tracking-wider">
          Registers
        </p>
        {modules.map((module) => {
          const { label, icon } = MODULE_META[module];
          const isActive = module === activeModule;
          return (
            <button
              key={module}
              type="button"
              aria-current={isActive ? "page" : undefined}
              className={cn(
                "flex h-10 w-full items-center gap-2.5 rounded-control px-2.5 text-left",
                isActive ? "bg-brand-tint font-semibold text-brand" : "hover:bg-header hover:text-primary",
              )}
              onClick={() => {
                handleOpenChange(false);
                onOpen(module);
              }}
            >
              <IconTile icon={icon} hue={MODULE_HUE[module] ?? "blue"} size={28} />
              <span className="truncate">{label}</span>
            </button>
          );
        })}
      </Popover.Content>
    </Popover.Root>
  );
}
