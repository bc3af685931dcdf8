import { Download, Paperclip, RotateCw } from "lucide-react";
import type { EmailAttachment, EmailMessage } from "@/contract/emailMessages";
import { emailHttpSource } from "@/ui/data/email";
import { Icon } from "@/ui/kit/Icon";
import { formatSize, useFileDownload } from "@/ui/records/useStoredFiles";

/** The attachments of a message. Each is loaded from the mailbox when the user clicks it. */
export const AttachmentChips = ({ message: { id, attachments = [] } }: { message: EmailMessage }) =>
  attachments.length > 0 && (
    <div className="flex flex-wrap gap-2">
      {attachments.map((attachment) => (
        <AttachmentChip key={attachment.index} messageId={id} attachment={attachment} />
      ))}
    </div>
  );

interface AttachmentChipProps {
  messageId: string;
  attachment: EmailAttachment;
}

function AttachmentChip({ messageId, attachment: { index, filename, size } }: AttachmentChipProps) {
  const { downloadFile, isDownloading } = useFileDownload<void>(
    async () => {
      const file = await emailHttpSource.getAttachment(messageId, index);
      return {
        originalName: file.filename || filename || `attachment-${index}`,
        base64Data: file.base64Data,
      };
    },
    { successMessage: "Attachment saved", errorTitle: "Could not download attachment" },
  );
  return (
    <button
      type="button"
      title={`${filename || "Attachment"} — ${formatSize(size)}`}
      disabled={isDownloading}
      onClick={() => downloadFile()}
      className="flex h-8 items-center gap-2 rounded-control bg-header px-3 text-control text-muted hover:bg-search-hover"
    >
      <Icon icon={Paperclip} size={14} />
      <span className="max-w-40 truncate font-medium text-primary">{filename || `attachment-${index}`}</span>
      <small className="text-subtle text-tiny">{formatSize(size)}</small>
      <Icon
        icon={isDownloading ? RotateCw : Download}
        size={14}
        className={isDownloading ? "animate-spin" : undefined}
      />
    </button>
  );
}
