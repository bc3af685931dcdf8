import type { ReactNode } from "react";
import { Badge } from "@/ui/kit/Badge";

interface ChipButtonProps {
  onClick: () => void;
  children: ReactNode;
}

/** A link above a page's title, which opens the parent page. */
export const ChipButton = ({ onClick, children }: ChipButtonProps) => (
  <button type="button" onClick={onClick} className="rounded-full hover:underline">
    <Badge>{children}</Badge>
  </button>
);
