import type { ComponentProps } from "react";
import { cn } from "./cn";

export const buttonVariants = {
  primary: "border-transparent bg-brand text-on-brand hover:bg-brand-hover",
  secondary: "border-transparent bg-search text-secondary hover:bg-search-hover",
  tinted: "border-brand-tint bg-brand-tint text-brand hover:bg-blue-tint",
  /** For a tinted background. */
  outlined: "border-brand-tint bg-card text-secondary hover:text-primary hover:border-brand",
  ghost: "border-transparent text-muted hover:bg-header hover:text-primary",
  danger: "border-danger-tint bg-danger-tint text-danger hover:bg-danger-tint-border hover:text-danger-dark",
  /** For deletions that shouldn't attract attention, such as that of the record in its edit form. */
  quietDanger: "border-transparent text-danger hover:bg-danger-tint hover:text-danger-dark",
  link: "border-transparent text-brand hover:underline",
};

const buttonSizes = {
  sm: "h-6.5 px-2.5 text-[11.5px]",
  md: "h-7.5 px-3 text-control",
  lg: "h-8.5 px-4 text-base",
  icon: "size-7.5",
  "icon-sm": "size-6.5",
};

interface ButtonProps extends ComponentProps<"button"> {
  variant?: keyof typeof buttonVariants;
  size?: keyof typeof buttonSizes;
}

/** A button submits a form only if it has `type="submit"`. An icon button needs an `aria-label`. */
export const Button = ({
  variant = "secondary",
  size = "md",
  type = "button",
  className,
  ...rest
}: ButtonProps) => (
  <button
    type={type}
    // Toasts don't cover primary buttons. If a dialog's focused button is removed, its primary button gets the focus.
    data-primary={variant === "primary" || undefined}
    className={cn(
      "inline-flex shrink-0 items-center justify-center gap-1.5 whitespace-nowrap rounded-control border font-semibold disabled:pointer-events-none disabled:opacity-50",
      buttonVariants[variant],
      buttonSizes[size],
      className,
    )}
    {...rest}
  />
);
