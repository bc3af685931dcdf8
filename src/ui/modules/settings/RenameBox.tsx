import { useRef, useState } from "react";
import { Input } from "@/ui/kit/fields/Input";

interface RenameBoxProps {
  /** "Category name" */
  label: string;
  name: string;
  isSaving?: boolean;
  /** Gets the new name, or nothing when it stays as it is. */
  onEnd: (name?: string) => void;
}

/** A name in a box, until the user leaves it. */
export function RenameBox({ label, name, isSaving, onEnd }: RenameBoxProps) {
  // A colleague's new name doesn't count as typed.
  const [before] = useState(name);
  const [typed, setTyped] = useState(name);
  // The box is also left when it goes.
  const isOver = useRef(false);
  const end = (next = "") => {
    if (isOver.current) return;
    isOver.current = true;
    onEnd(next && next !== before ? next : undefined);
  };
  return (
    <Input
      autoFocus
      aria-label={label}
      value={typed}
      readOnly={isSaving}
      onChange={(event) => setTyped(event.target.value)}
      onBlur={() => end(typed.trim())}
      onKeyDown={(event) => {
        if (event.key === "Enter") {
          // Else it presses what gets the focus of the box.
          event.preventDefault();
          end(typed.trim());
        }
        if (event.key === "Escape") end();
      }}
    />
  );
}
