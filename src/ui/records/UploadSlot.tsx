import { Paperclip, RefreshCw, Trash2, Upload } from "lucide-react";
import { use, useId, useState } from "react";
import type { PickedFile } from "@/bridge/channels";
import { FILE_LIMITS, tooLarge } from "@/contract/choices/files";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { ReadingContext } from "@/ui/kit/fields/field";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { tellFailure } from "@/ui/kit/overlays/toastStore";

interface UploadSlotProps {
  label: string;
  /** Of the file that is there. */
  fileName?: string;
  /** The length of its base64 text at most. */
  limit?: number;
  isUploading?: boolean;
  onPick: (file: PickedFile) => void;
  /** Without it a file can only be replaced. */
  onRemove?: () => void;
}

/** A place for one file. */
export function UploadSlot({
  label,
  fileName,
  limit = FILE_LIMITS.document,
  isUploading,
  onPick,
  onRemove,
}: UploadSlotProps) {
  const labelId = useId();
  const isReading = use(ReadingContext);
  const [refusal, setRefusal] = useState("");

  async function choose() {
    try {
      const file = await window.api.pickFile();
      if (!file) return;
      const isTooLarge = file.base64Data.length > limit;
      setRefusal(isTooLarge ? `${file.fileName}: ${tooLarge(limit)}` : "");
      if (!isTooLarge) onPick(file);
    } catch (error) {
      tellFailure("Could not read file", error);
    }
  }

  return (
    <fieldset aria-labelledby={labelId} className="flex min-w-0 flex-col gap-1">
      <span id={labelId} className="font-medium text-secondary text-small">
        {label}
      </span>
      <div
        className={cn(
          "flex h-9 items-center gap-2 rounded-control border pr-1 pl-[11px]",
          refusal ? "border-danger" : "border-input border-dashed",
        )}
      >
        <Icon icon={fileName ? Paperclip : Upload} size={14} color="faint" />
        <span
          title={fileName}
          className={cn("min-w-0 flex-1 truncate", fileName ? "text-primary" : "text-faint")}
        >
          {fileName ?? "No file yet"}
        </span>
        {!isReading && !fileName && (
          <Button variant="ghost" size="sm" disabled={isUploading} onClick={choose}>
            {isUploading ? "Uploading…" : "Choose file"}
          </Button>
        )}
        {!isReading && fileName && (
          <IconButton icon={RefreshCw} title="Replace" disabled={isUploading} onClick={choose} />
        )}
        {!isReading && fileName && onRemove && (
          <IconButton icon={Trash2} color="danger" title="Remove" disabled={isUploading} onClick={onRemove} />
        )}
      </div>
      {refusal && (
        <p role="alert" className="text-danger text-small wrap-anywhere">
          {refusal}
        </p>
      )}
    </fieldset>
  );
}
