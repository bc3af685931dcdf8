import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import type { HueName } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";

interface NavButtonProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  label: string;
  hue?: HueName;
  collapsed: boolean;
  isActive: boolean;
}

/** A button of the sidebar. If the sidebar is collapsed, the label is below the icon. */
export const NavButton = ({
  icon,
  label,
  hue = "blue",
  collapsed,
  isActive,
  children,
  ...rest
}: NavButtonProps) => (
  <button
    type="button"
    title={collapsed ? label : undefined}
    aria-current={isActive ? "page" : undefined}
    className={cn(
      "flex shrink-0 items-center rounded-tile border font-medium -outline-offset-2",
      collapsed ? "flex-col gap-1 px-px pt-2 pb-1.5 text-micro" : "h-9 gap-3 px-3 text-base",
      isActive
        ? "border-chrome-active bg-chrome-active text-on-brand"
        : "border-transparent hover:bg-chrome-hover hover:text-chrome",
    )}
    {...rest}
  >
    <Icon icon={icon} size={collapsed ? 19 : 16} color={hue} />
    <span className="max-w-full truncate">{label}</span>
    {children}
  </button>
);
