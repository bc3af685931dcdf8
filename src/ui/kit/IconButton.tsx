import type { ComponentProps } from "react";
import { Button } from "./Button";
import { Icon } from "./Icon";

interface IconButtonProps extends Omit<ComponentProps<typeof Button>, "children" | "color" | "size"> {
  icon: ComponentProps<typeof Icon>["icon"];
  color?: ComponentProps<typeof Icon>["color"];
  /**
   * The button's tooltip and its name for screen readers. If several buttons have the same title, an `aria-label` must
   * distinguish them.
   */
  title: string;
  size?: "icon" | "icon-sm";
}

export const IconButton = ({ icon, color, size = "icon-sm", ...button }: IconButtonProps) => (
  <Button variant="ghost" size={size} aria-label={button.title} {...button}>
    <Icon icon={icon} size={size === "icon" ? 16 : 14} color={color} />
  </Button>
);
