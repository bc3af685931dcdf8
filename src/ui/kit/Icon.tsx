import type { LucideIcon } from "lucide-react";
import { cn } from "./cn";
import type { HueName } from "./hues";

const COLORS = {
  primary: "text-primary",
  secondary: "text-secondary",
  body: "text-body",
  muted: "text-muted",
  subtle: "text-subtle",
  faint: "text-faint",
  fainter: "text-fainter",
  ghost: "text-ghost",
  brand: "text-brand",
  success: "text-success",
  warning: "text-warning",
  danger: "text-danger",
  blue: "text-blue",
  purple: "text-purple",
  orange: "text-orange",
  pink: "text-pink",
  teal: "text-teal",
  amber: "text-amber",
  green: "text-green",
  red: "text-red",
} satisfies Record<HueName, string> & Record<string, string>;

interface IconProps {
  icon: LucideIcon;
  size?: number;
  /** The default is the colour of the text around the icon. */
  color?: keyof typeof COLORS;
  className?: string;
}

/** Screen readers skip icons, so the text beside it or the button's name must have the same meaning. */
export const Icon = ({ icon: Glyph, size = 16, color, className }: IconProps) => (
  <Glyph
    aria-hidden
    size={size}
    strokeWidth={1.8}
    className={cn("shrink-0", color && COLORS[color], className)}
  />
);
