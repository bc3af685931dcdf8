import { Copy } from "lucide-react";
import { IconButton } from "./IconButton";
import { useToastStore } from "./overlays/toastStore";

interface CopyButtonProps {
  value: string;
  /** Says what is copied, if the screen has several of these buttons. */
  "aria-label"?: string;
}

/** Copies a text to the clipboard. The toast doesn't show the text, because it may be a password. */
export function CopyButton({ value, ...label }: CopyButtonProps) {
  const { push } = useToastStore.getState();
  const copy = () =>
    navigator.clipboard.writeText(value).then(
      () => push({ title: "Copied to clipboard", tone: "success" }),
      () => push({ title: "Could not copy", tone: "danger" }),
    );
  return <IconButton icon={Copy} title="Copy" {...label} onClick={copy} />;
}
