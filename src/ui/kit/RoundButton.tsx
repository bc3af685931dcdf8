import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { cn } from "./cn";
import { Icon } from "./Icon";

interface RoundButtonProps extends Omit<ComponentProps<"button">, "children"> {
  icon: LucideIcon;
  "aria-label": string;
  size?: number;
  iconSize?: number;
  /** "bare" has no background of its own. "chrome" is for dark surfaces. */
  surface?: "filled" | "bare" | "chrome";
}

const SURFACES = {
  filled: "bg-search text-muted hover:bg-search-hover hover:text-primary",
  bare: "text-muted hover:bg-header hover:text-primary",
  chrome: "text-chrome-muted hover:bg-chrome-hover hover:text-chrome",
};

export const RoundButton = ({
  icon,
  size = 40,
  iconSize = 16,
  surface = "filled",
  className,
  ...rest
}: RoundButtonProps) => (
  <button
    type="button"
    className={cn("grid shrink-0 place-items-center rounded-full", SURFACES[surface], className)}
    style={{ width: size, height: size }}
    {...rest}
  >
    <Icon icon={icon} size={iconSize} />
  </button>
);
