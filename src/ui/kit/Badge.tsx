import type { ReactNode } from "react";
import { cn } from "./cn";
import { HUES } from "./hues";

export const badgeVariants = {
  neutral: "border-faint bg-header text-subtle",
  success: "border-success-tint bg-success-tint text-success",
  warning: "border-warning-tint bg-warning-tint text-warning",
  danger: "border-danger-tint bg-danger-tint text-danger",
  "danger-dark": "border-danger-tint bg-danger-tint text-danger-dark",
  info: `border-transparent ${HUES.blue.soft}`,
  brand: "border-brand-tint bg-brand-tint text-brand",
  blue: `border-transparent ${HUES.blue.soft}`,
  purple: `border-transparent ${HUES.purple.soft}`,
  orange: `border-transparent ${HUES.orange.soft}`,
  pink: `border-transparent ${HUES.pink.soft}`,
  teal: `border-transparent ${HUES.teal.soft}`,
  red: `border-transparent ${HUES.red.soft}`,
};

export type BadgeVariant = keyof typeof badgeVariants;

interface BadgeProps {
  variant?: BadgeVariant;
  title?: string;
  className?: string;
  children: ReactNode;
}

export const Badge = ({ variant = "neutral", title, className, children }: BadgeProps) => (
  <span
    title={title}
    className={cn(
      "inline-flex items-center gap-1 whitespace-nowrap rounded-full border px-2 py-px font-semibold text-tiny",
      badgeVariants[variant],
      className,
    )}
  >
    {children}
  </span>
);
