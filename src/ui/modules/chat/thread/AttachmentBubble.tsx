import { Download, FileText, Image } from "lucide-react";
import type { ChatAttachment } from "@/contract/chat";
import { chatHttpSource } from "@/ui/data/chat";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { formatSize, useFileDownload } from "@/ui/records/useStoredFiles";

interface AttachmentBubbleProps {
  attachment: ChatAttachment;
  isOwn: boolean;
}

/** A file or image in a message. A click downloads it. */
export function AttachmentBubble({ attachment, isOwn }: AttachmentBubbleProps) {
  const { id, originalName, mimeType, sizeBytes } = attachment;
  const { downloadFile, isDownloading } = useFileDownload(chatHttpSource.getAttachmentFile);
  const bubbleClass = cn(
    "flex max-w-full items-center rounded-card disabled:opacity-50",
    isOwn
      ? "rounded-tr-[4px] bg-brand text-on-brand hover:bg-brand-hover"
      : "rounded-tl-[4px] bg-header text-muted hover:bg-search-hover",
  );

  if (mimeType.startsWith("image/")) {
    return (
      <button
        type="button"
        title="Download image"
        aria-label={`Download image ${originalName}`}
        disabled={isDownloading}
        onClick={() => downloadFile(id)}
        className={cn(bubbleClass, "h-40 w-56 justify-center")}
      >
        <Icon icon={Image} size={28} />
      </button>
    );
  }
  return (
    <button
      type="button"
      disabled={isDownloading}
      onClick={() => downloadFile(id)}
      className={cn(bubbleClass, "w-64 gap-3 px-3 py-2 text-left")}
    >
      <Icon icon={FileText} size={20} />
      <span className="min-w-0 flex-1">
        <span className={cn("block truncate font-semibold leading-4.5", !isOwn && "text-primary")}>
          {originalName}
        </span>
        <span className={cn("block text-[11.5px] leading-4", !isOwn && "text-subtle")}>
          {formatSize(sizeBytes)}
        </span>
      </span>
      <Icon icon={Download} />
    </button>
  );
}
