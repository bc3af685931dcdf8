import { Eye, EyeOff } from "lucide-react";
import { CopyButton } from "@/ui/kit/CopyButton";
import { IconButton } from "@/ui/kit/IconButton";
import { HIDDEN_PASSWORD, useRevealedPassword } from "./revealPassword";

interface StoredPasswordProps {
  record: Parameters<typeof useRevealedPassword>[0];
  reveal: Parameters<typeof useRevealedPassword>[1];
}

/** A stored password that can be revealed, hidden and copied. */
export function StoredPassword({ record, reveal }: StoredPasswordProps) {
  const { password, toggle, isRevealing } = useRevealedPassword(record, reveal);
  const isShown = password !== undefined;
  return (
    <>
      <span className="wrap-anywhere mr-1 whitespace-pre-wrap font-mono">{password ?? HIDDEN_PASSWORD}</span>
      <IconButton
        icon={isShown ? EyeOff : Eye}
        title={isShown ? "Hide" : "Reveal"}
        disabled={isRevealing}
        onClick={toggle}
      />
      {isShown && <CopyButton value={password} aria-label="Copy password" />}
    </>
  );
}
