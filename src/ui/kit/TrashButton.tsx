import { Trash2 } from "lucide-react";
import type { ComponentProps } from "react";
import { Button } from "./Button";
import { Icon } from "./Icon";

/** Deletes what it stands beside. Its `title` is enough where it says what that is; among several it needs an `aria-label`. */
export const TrashButton = (props: Omit<ComponentProps<typeof Button>, "variant" | "size" | "children">) => (
  <Button variant="ghost" size="icon-sm" aria-label={props.title} {...props}>
    <Icon icon={Trash2} size={14} color="danger" />
  </Button>
);
