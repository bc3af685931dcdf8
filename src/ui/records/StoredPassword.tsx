import { Eye, EyeOff } from "lucide-react";
import { CopyButton } from "@/ui/kit/CopyButton";
import { IconButton } from "@/ui/kit/IconButton";
import { HIDDEN_PASSWORD, useRevealed } from "./revealing";

interface StoredPasswordProps {
  record: Parameters<typeof useRevealed>[0];
  reveal: Parameters<typeof useRevealed>[1];
}

/** A stored password on its record's page, to reveal, hide and copy. */
export function StoredPassword({ record, reveal }: StoredPasswordProps) {
  const { password, toggle, isRevealing } = useRevealed(record, reveal);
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
