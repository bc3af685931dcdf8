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

/** Long enough to come from the entry to its flyout. */
const CLOSE_AFTER_MS = 150;

interface RegistersGroupProps {
  modules: readonly ModuleId[];
  collapsed: boolean;
  activeModule: ModuleId;
  onOpen: (module: ModuleId) => void;
}

/** The registers share one entry of the sidebar, with a flyout beside it. */
export function RegistersGroup({ modules, collapsed, activeModule, onOpen }: RegistersGroupProps) {
  const [isOpen, setIsOpen] = useState(false);
  const isHere = modules.includes(activeModule);
  const entry = useRef<HTMLButtonElement>(null);
  const flyout = useRef<HTMLDivElement>(null);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(closing.current), []);

  const changeOpen = (open: boolean) => {
    clearTimeout(closing.current);
    // Whoever works elsewhere while the pointer passes keeps the focus there.
    if (!open && flyout.current?.contains(document.activeElement)) entry.current?.focus();
    setIsOpen(open);
  };
  const followPointer = {
    // A pointer at rest also enters, when what lay above it closes.
    onPointerMove: ({ pointerType }: PointerEvent) => pointerType === "mouse" && changeOpen(true),
    onPointerLeave: ({ pointerType }: PointerEvent) => {
      if (pointerType === "mouse") closing.current = setTimeout(() => changeOpen(false), CLOSE_AFTER_MS);
    },
  };

  return (
    <Popover.Root open={isOpen} onOpenChange={changeOpen}>
      <Popover.Trigger
        asChild
        // The pointer has opened it on its way: the press that follows must not close it.
        onClick={(event) => {
          if ((event.nativeEvent as globalThis.PointerEvent).pointerType === "mouse") event.preventDefault();
        }}
      >
        <NavButton
          ref={entry}
          icon={LayoutGrid}
          label="Registers"
          hue="amber"
          collapsed={collapsed}
          isActive={isOpen || isHere}
          aria-current={isHere ? "page" : undefined}
          {...followPointer}
        >
          {!collapsed && <Icon icon={ChevronRight} size={14} className="ml-auto" />}
        </NavButton>
      </Popover.Trigger>
      {/* It stands in the page after its entry, so that the Tab key leads into it. */}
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
        {...followPointer}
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
                changeOpen(false);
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
