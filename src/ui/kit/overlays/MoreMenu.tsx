import { EllipsisVertical } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { IconButton } from "@/ui/kit/IconButton";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "./DropdownMenu";

interface MoreMenuProps extends Pick<ComponentProps<typeof IconButton>, "disabled" | "className"> {
  /** The button's name and tooltip: "Actions for Meera Pillai". */
  label: string;
  /** Makes the button smaller and removes its background, for rows of a list. */
  isInRow?: boolean;
  /** `DropdownMenuItem`s. */
  children: ReactNode;
}

/** A menu of actions behind a button with three dots. */
export const MoreMenu = ({ label, isInRow, children, ...button }: MoreMenuProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger>
      <IconButton
        icon={EllipsisVertical}
        title={label}
        variant={isInRow ? "ghost" : "secondary"}
        size={isInRow ? "icon-sm" : "icon"}
        {...button}
      />
    </DropdownMenuTrigger>
    <DropdownMenuContent>{children}</DropdownMenuContent>
  </DropdownMenu>
);
