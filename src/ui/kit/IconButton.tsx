import type { ComponentProps } from "react";
import { Button } from "./Button";
import { Icon } from "./Icon";

interface IconButtonProps extends Omit<ComponentProps<typeof Button>, "children" | "color" | "size"> {
  icon: ComponentProps<typeof Icon>["icon"];
  color?: ComponentProps<typeof Icon>["color"];
  /** Its name, and what the pointer is told. Where several look alike, an `aria-label` says which one it is. */
  title: string;
  size?: "icon" | "icon-sm";
}

/** A button that shows an icon alone. */
export const IconButton = ({ icon, color, size = "icon-sm", ...button }: IconButtonProps) => (
  <Button variant="ghost" size={size} aria-label={button.title} {...button}>
    <Icon icon={icon} size={size === "icon" ? 16 : 14} color={color} />
  </Button>
);
