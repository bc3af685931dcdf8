import { Avatar, type AvatarTone } from "./Avatar";

interface TwoLineCellProps {
  initials: string;
  primary: string;
  secondary?: string | null;
  avatarShape?: "square" | "circle";
  avatarTone?: AvatarTone;
}

/** A name with its code under it. */
export const TwoLineCell = ({
  initials,
  primary,
  secondary,
  avatarShape = "square",
  avatarTone = "auto",
}: TwoLineCellProps) => (
  <div className="flex min-w-0 items-center gap-3">
    <Avatar initials={initials} size={30} shape={avatarShape} tone={avatarTone} />
    <div className="min-w-0">
      <p className="truncate font-semibold text-primary leading-4.5">{primary}</p>
      {secondary && <p className="truncate font-mono text-faint text-tiny leading-5">{secondary}</p>}
    </div>
  </div>
);
