import { Download, Paperclip, RotateCw } from "lucide-react";
import { useState } from "react";
import type { EmailAttachment, EmailMessage } from "@/contract/emailMessages";
import { emailHttpSource } from "@/ui/data/email";
import { Icon } from "@/ui/kit/Icon";
import { tellFailure, useToastStore } from "@/ui/kit/overlays/toastStore";
import { formatSize } from "@/ui/records/useStoredFiles";

/** What came with a mail. Each is fetched from the mailbox when somebody wants it. */
export function AttachmentChips({ message: { id, attachments = [] } }: { message: EmailMessage }) {
  const [downloading, setDownloading] = useState<number>();

  async function download({ index, filename }: EmailAttachment) {
    setDownloading(index);
    try {
      const file = await emailHttpSource.getAttachment(id, index);
      const suggestedName = file.filename || filename || `attachment-${index}`;
      const isSaved = await window.api.saveFile({ suggestedName, base64Data: file.base64Data });
      if (isSaved) useToastStore.getState().push({ title: "Attachment saved", tone: "success" });
    } catch (error) {
      tellFailure("Could not download attachment", error);
    } finally {
      setDownloading(undefined);
    }
  }

  if (attachments.length === 0) return null;
  return (
    <div className="flex flex-wrap gap-2">
      {attachments.map((attachment) => {
        const { index, filename, size } = attachment;
        const isDownloading = index === downloading;
        return (
          <button
            key={index}
            type="button"
            title={`${filename || "Attachment"} — ${formatSize(size)}`}
            disabled={isDownloading}
            onClick={() => download(attachment)}
            className="flex h-8 items-center gap-2 rounded-control bg-header px-3 text-control text-muted hover:bg-search-hover"
          >
            <Icon icon={Paperclip} size={14} />
            <span className="max-w-40 truncate font-medium text-primary">
              {filename || `attachment-${index}`}
            </span>
            <small className="text-subtle text-tiny">{formatSize(size)}</small>
            <Icon
              icon={isDownloading ? RotateCw : Download}
              size={14}
              className={isDownloading ? "animate-spin" : undefined}
            />
          </button>
        );
      })}
    </div>
  );
}
