import { Eye, EyeOff } from "lucide-react";
import { useState } from "react";
import { IconButton } from "@/ui/kit/IconButton";
import { Input } from "./Input";

interface PasswordInputProps {
  value: string;
  /** Called with the exact text, including spaces. */
  onChange: (password: string) => void;
}

/** A field for a password, with a button that shows or hides it. */
export function PasswordInput({ value, onChange }: PasswordInputProps) {
  const [isShown, setIsShown] = useState(false);
  return (
    <div className="relative">
      <Input
        mono
        type={isShown ? "text" : "password"}
        placeholder="Password"
        // The password belongs to a client, not to the user.
        autoComplete="off"
        spellCheck={false}
        className="pr-9"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <IconButton
        icon={isShown ? EyeOff : Eye}
        title="Show / hide password"
        aria-pressed={isShown}
        className="absolute top-1.25 right-1.25"
        onClick={() => setIsShown(!isShown)}
      />
    </div>
  );
}
