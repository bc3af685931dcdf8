import { useRef, useState } from "react";
import { Input } from "@/ui/kit/fields/Input";

interface RenameInputProps {
  /** The accessible name, such as "Category name". */
  label: string;
  name: string;
  isSaving?: boolean;
  /** Called when the user leaves the field. Without a new name, the user has cancelled or changed nothing. */
  onEnd: (name?: string) => void;
}

/** A text field that replaces a name while the user changes it. */
export function RenameInput({ label, name, isSaving, onEnd }: RenameInputProps) {
  // `name` changes if another user renames the record. That isn't a change by this user.
  const [originalName] = useState(name);
  const [typedName, setTypedName] = useState(name);
  // When the field is removed, it loses the focus, which calls `end` again.
  const hasEnded = useRef(false);
  const end = (newName = "") => {
    if (hasEnded.current) return;
    hasEnded.current = true;
    onEnd(newName && newName !== originalName ? newName : undefined);
  };
  return (
    <Input
      autoFocus
      aria-label={label}
      value={typedName}
      readOnly={isSaving}
      onChange={(event) => setTypedName(event.target.value)}
      onBlur={() => end(typedName.trim())}
      onKeyDown={(event) => {
        if (event.key === "Enter") {
          // Otherwise Enter would also click the button that gets the focus next.
          event.preventDefault();
          end(typedName.trim());
        }
        if (event.key === "Escape") end();
      }}
    />
  );
}
