import { Paperclip, RefreshCw, Trash2, Upload } from "lucide-react";
import { use, useId, useState } from "react";
import type { PickedFile } from "@/bridge/channels";
import { FILE_LIMITS, fileTooLargeMessage } from "@/contract/constants/files";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { ReadOnlyContext } from "@/ui/kit/fields/field";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";

interface UploadSlotProps {
  label: string;
  /** The name of the uploaded file. Undefined if there is none. */
  fileName?: string;
  maxBase64Length?: number;
  isUploading?: boolean;
  onPick: (file: PickedFile) => void;
  /** Without this function, the file can only be replaced. */
  onRemove?: () => void;
}

/** A form field for one file. */
export function UploadSlot({
  label,
  fileName,
  maxBase64Length = FILE_LIMITS.document,
  isUploading,
  onPick,
  onRemove,
}: UploadSlotProps) {
  const labelId = useId();
  const isReading = use(ReadOnlyContext);
  const [errorMessage, setErrorMessage] = useState("");

  async function choose() {
    try {
      const file = await window.api.pickFile();
      if (!file) return;
      const isTooLarge = file.base64Data.length > maxBase64Length;
      setErrorMessage(isTooLarge ? `${file.fileName}: ${fileTooLargeMessage(maxBase64Length)}` : "");
      if (!isTooLarge) onPick(file);
    } catch (error) {
      showErrorToast("Could not read file", error);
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
          errorMessage ? "border-danger" : "border-input border-dashed",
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
      {errorMessage && (
        <p role="alert" className="text-danger text-small wrap-anywhere">
          {errorMessage}
        </p>
      )}
    </fieldset>
  );
}
