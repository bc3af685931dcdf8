import { Diamond, type LucideIcon } from "lucide-react";
import { EmptyState } from "@/ui/kit/EmptyState";

interface ComingSoonProps {
  title: string;
  icon?: LucideIcon;
}

/** A placeholder for screens that don't exist yet. */
export const ComingSoon = ({ title, icon = Diamond }: ComingSoonProps) => (
  <div className="grid min-h-0 flex-1 place-items-center overflow-auto">
    <EmptyState
      size="lg"
      icon={icon}
      title={title}
      description="This screen is being built in an upcoming phase."
    />
  </div>
);
