import { EllipsisVertical } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { IconButton } from "@/ui/kit/IconButton";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "./DropdownMenu";

interface MoreMenuProps extends Pick<ComponentProps<typeof IconButton>, "disabled" | "className"> {
  /** What its button is called: "Actions for Meera Pillai". */
  label: string;
  /** In a row of a list it is quieter. */
  isInRow?: boolean;
  /** `DropdownMenuItem`s. */
  children: ReactNode;
}

/** What else can be done with a record, behind three dots. */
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
