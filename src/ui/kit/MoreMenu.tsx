import { EllipsisVertical } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { Button } from "./Button";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "./DropdownMenu";
import { Icon } from "./Icon";

interface MoreMenuProps extends Pick<ComponentProps<typeof Button>, "disabled" | "className"> {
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
      <Button
        variant={isInRow ? "ghost" : "secondary"}
        size={isInRow ? "icon-sm" : "icon"}
        title={label}
        aria-label={label}
        {...button}
      >
        <Icon icon={EllipsisVertical} size={isInRow ? 15 : undefined} />
      </Button>
    </DropdownMenuTrigger>
    <DropdownMenuContent>{children}</DropdownMenuContent>
  </DropdownMenu>
);
