import type { LucideIcon } from "lucide-react";
import { DropdownMenu as Menu } from "radix-ui";
import type { ComponentProps, ReactNode } from "react";
import { cn } from "@/ui/kit/cn";
import type { HueName } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { POPUP } from "./popup";

/**
 * A press elsewhere closes it and acts there at once. Only above a dialog must one that is long enough to scroll be
 * `modal`.
 */
export const DropdownMenu = ({ modal = false, ...rest }: ComponentProps<typeof Menu.Root>) => (
  <Menu.Root modal={modal} {...rest} />
);

/** Wraps the screen's own button that opens the menu. */
export const DropdownMenuTrigger = (props: Omit<ComponentProps<typeof Menu.Trigger>, "asChild">) => (
  <Menu.Trigger asChild {...props} />
);

interface DropdownMenuContentProps
  extends Pick<ComponentProps<typeof Menu.Content>, "align" | "sideOffset" | "children"> {
  /** Without one the menu is as wide as its entries. */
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
      {...POPUP}
      style={{ width: width === "trigger" ? "var(--radix-dropdown-menu-trigger-width)" : width }}
      className="z-10 max-h-[min(24rem,var(--radix-dropdown-menu-content-available-height))] min-w-[210px] max-w-80 overflow-y-auto rounded-card border border-popover bg-card p-1.5 shadow-popover"
      {...rest}
    />
  </Menu.Portal>
);

interface DropdownMenuItemProps
  extends Pick<ComponentProps<typeof Menu.Item>, "disabled" | "onSelect" | "onClick" | "title" | "children"> {
  icon?: LucideIcon;
  /** The icon's, where entries are told apart by colour. */
  hue?: HueName;
  /** Names a key that works elsewhere: the item itself binds none. */
  shortcut?: string;
  danger?: boolean;
  /** The menu opens with this entry highlighted, not with its first. */
  isStart?: boolean;
}

/** The menu highlights its first entry one turn before. */
function highlight(entry: HTMLElement | null) {
  const nextTurn = setTimeout(() => entry?.focus());
  return () => clearTimeout(nextTurn);
}

export const DropdownMenuItem = ({
  icon,
  hue,
  shortcut,
  danger,
  isStart,
  children,
  ...rest
}: DropdownMenuItemProps) => (
  <Menu.Item
    ref={isStart ? highlight : undefined}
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
