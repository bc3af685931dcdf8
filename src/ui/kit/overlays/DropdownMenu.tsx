import type { LucideIcon } from "lucide-react";
import { DropdownMenu as Menu } from "radix-ui";
import type { ComponentProps, ReactNode } from "react";
import { cn } from "@/ui/kit/cn";
import type { HueName } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { POPUP_PROPS } from "./popupProps";

/**
 * A click outside closes the menu and also reaches what was clicked. A long menu above a dialog must be `modal`,
 * because it couldn't be scrolled otherwise.
 */
export const DropdownMenu = ({ modal = false, ...rest }: ComponentProps<typeof Menu.Root>) => (
  <Menu.Root modal={modal} {...rest} />
);

/** Contains the button that opens the menu. */
export const DropdownMenuTrigger = (props: Omit<ComponentProps<typeof Menu.Trigger>, "asChild">) => (
  <Menu.Trigger asChild {...props} />
);

interface DropdownMenuContentProps
  extends Pick<ComponentProps<typeof Menu.Content>, "align" | "sideOffset" | "children"> {
  /** In pixels, or the width of the trigger. By default, the menu is as wide as its items. */
  width?: number | "trigger";
}

export const DropdownMenuContent = ({
  align = "end",
  sideOffset = 6,
  width,
  ...rest
}: DropdownMenuContentProps) => (
  <Menu.Portal>
    <Menu.Content
      align={align}
      sideOffset={sideOffset}
      {...POPUP_PROPS}
      style={{ width: width === "trigger" ? "var(--radix-dropdown-menu-trigger-width)" : width }}
      className="z-10 max-h-[min(24rem,var(--radix-dropdown-menu-content-available-height))] min-w-[210px] max-w-80 overflow-y-auto rounded-card border border-popover bg-card p-1.5 shadow-popover"
      {...rest}
    />
  </Menu.Portal>
);

interface DropdownMenuItemProps
  extends Pick<ComponentProps<typeof Menu.Item>, "disabled" | "onSelect" | "onClick" | "title" | "children"> {
  icon?: LucideIcon;
  /** The colour of the icon. */
  hue?: HueName;
  /** A key combination that is only shown here. Another component must handle it. */
  shortcut?: string;
  danger?: boolean;
  /** Highlights this item when the menu opens, instead of the first one. */
  hasInitialFocus?: boolean;
}

/** Waits for a timer, because the menu itself focuses its first item when it opens. */
function focusAfterOpening(item: HTMLElement | null) {
  const timer = setTimeout(() => item?.focus());
  return () => clearTimeout(timer);
}

export const DropdownMenuItem = ({
  icon,
  hue,
  shortcut,
  danger,
  hasInitialFocus,
  children,
  ...rest
}: DropdownMenuItemProps) => (
  <Menu.Item
    ref={hasInitialFocus ? focusAfterOpening : undefined}
    className={cn(
      "flex h-8 cursor-pointer select-none items-center gap-2.5 rounded-control px-2.5 text-base outline-none data-disabled:pointer-events-none data-disabled:opacity-50",
      danger
        ? "text-danger data-highlighted:bg-danger-tint"
        : "text-body data-highlighted:bg-header data-highlighted:text-primary",
    )}
    {...rest}
  >
    {icon && <Icon icon={icon} size={15} color={hue} />}
    <span className="min-w-0 flex-1 truncate">{children}</span>
    {shortcut && <span className="font-mono text-fainter text-tiny">{shortcut}</span>}
  </Menu.Item>
);

export const DropdownMenuSeparator = () => (
  <Menu.Separator className="-mx-1.5 my-1.5 border-faint border-t" />
);

export const DropdownMenuLabel = ({ children }: { children: ReactNode }) => (
  <Menu.Label className="px-2.5 pt-1.5 pb-1 font-bold text-fainter text-micro uppercase tracking-wider">
    {children}
  </Menu.Label>
);
