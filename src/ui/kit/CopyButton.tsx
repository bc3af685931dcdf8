import { Copy } from "lucide-react";
import { IconButton } from "./IconButton";
import { useToastStore } from "./overlays/toastStore";

interface CopyButtonProps {
  value: string;
  /** What it copies, where several stand on one screen. */
  "aria-label"?: string;
}

/** Takes a text to the clipboard as it is. No toast repeats it: it may be a password. */
export function CopyButton({ value, ...label }: CopyButtonProps) {
  const { push } = useToastStore.getState();
  const copy = () =>
    navigator.clipboard.writeText(value).then(
      () => push({ title: "Copied to clipboard", tone: "success" }),
      () => push({ title: "Could not copy", tone: "danger" }),
    );
  return <IconButton icon={Copy} title="Copy" {...label} onClick={copy} />;
}
