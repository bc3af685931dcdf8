import type { ReactNode } from "react";
import { Badge } from "@/ui/kit/Badge";

interface ChipButtonProps {
  onClick: () => void;
  children: ReactNode;
}

/** Above a title, it leads to where the page belongs. */
export const ChipButton = ({ onClick, children }: ChipButtonProps) => (
  <button type="button" onClick={onClick} className="rounded-full hover:underline">
    <Badge>{children}</Badge>
  </button>
);
