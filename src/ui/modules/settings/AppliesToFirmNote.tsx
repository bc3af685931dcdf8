import { Info } from "lucide-react";
import { Icon } from "@/ui/kit/Icon";

/** A note below the cards of a page, which says that changes apply to the whole firm. */
export const AppliesToFirmNote = ({ children }: { children: string }) => (
  <p className="flex shrink-0 items-center gap-1.5 text-small text-subtle">
    <Icon icon={Info} size={14} />
    {children}
  </p>
);
