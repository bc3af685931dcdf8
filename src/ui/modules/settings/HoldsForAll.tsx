import { Info } from "lucide-react";
import { Icon } from "@/ui/kit/Icon";

/** Below the cards of a page whose every change holds for the whole firm. */
export const HoldsForAll = ({ children }: { children: string }) => (
  <p className="flex shrink-0 items-center gap-1.5 text-small text-subtle">
    <Icon icon={Info} size={14} />
    {children}
  </p>
);
