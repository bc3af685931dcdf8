import { Avatar, type AvatarTone } from "@/ui/kit/Avatar";
import { cn } from "@/ui/kit/cn";

interface TwoLineCellProps {
  initials: string;
  primary: string;
  secondary?: string | null;
  avatarShape?: "square" | "circle";
  avatarTone?: AvatarTone;
  /** Shows `primary` in normal weight, for columns that don't name the row's record. */
  isPlain?: boolean;
}

/** An avatar and a name, with a code or another detail below the name. */
export const TwoLineCell = ({
  initials,
  primary,
  secondary,
  avatarShape = "square",
  avatarTone = "auto",
  isPlain = false,
}: TwoLineCellProps) => (
  <div className="flex min-w-0 items-center gap-3">
    <Avatar initials={initials} size={30} shape={avatarShape} tone={avatarTone} />
    <div className="min-w-0">
      <p className={cn("truncate leading-4.5", !isPlain && "font-semibold text-primary")}>{primary}</p>
      {secondary && <p className="truncate font-mono text-faint text-tiny leading-5">{secondary}</p>}
    </div>
  </div>
);
