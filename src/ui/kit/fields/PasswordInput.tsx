import { Eye, EyeOff } from "lucide-react";
import { useState } from "react";
import { IconButton } from "@/ui/kit/IconButton";
import { Input } from "./Input";

interface PasswordInputProps {
  value: string;
  /** Called with the whole text as typed, blanks included. */
  onChange: (password: string) => void;
}

/** A password to type, hidden until one wants to see it. */
export function PasswordInput({ value, onChange }: PasswordInputProps) {
  const [isShown, setIsShown] = useState(false);
  return (
    <div className="relative">
      <Input
        mono
        type={isShown ? "text" : "password"}
        placeholder="Password"
        // It is a client's, not the user's.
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
