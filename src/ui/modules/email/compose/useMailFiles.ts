import { useEffect, useState } from "react";
import type { EmailMessage } from "@/contract/emailMessages";
import { filesThatFit } from "@/rules/email/filesThatFit";
import { emailHttpSource } from "@/ui/data/email";
import { tellFailure, useToastStore } from "@/ui/kit/overlays/toastStore";
import { formatSize } from "@/ui/records/useStoredFiles";

const MAX_ATTACHMENT_BYTES = 18 * 1024 * 1024;

interface MailFile {
  id: string;
  filename: string;
  contentType: string;
  base64Data: string;
  sizeBytes: number;
}

const fileOf = (file: Pick<MailFile, "filename" | "contentType" | "base64Data">): MailFile => ({
  id: crypto.randomUUID(),
  ...file,
  sizeBytes: Math.ceil((file.base64Data.length * 3) / 4),
});

const nameOf = ({ filename, index }: { filename?: string; index: number }) =>
  filename || `attachment-${index}`;

/** What goes along with a mail that is written, which for a forwarded one begins with what came with it. */
export function useMailFiles(forwarded?: EmailMessage) {
  const [files, setFiles] = useState<MailFile[]>([]);
  const [{ fitting, left }] = useState(() => filesThatFit(forwarded?.attachments ?? []));
  const [leftBehind, setLeftBehind] = useState(() =>
    left.map((file) => `${nameOf(file)} (${formatSize(file.size)})`),
  );
  const [isFetching, setIsFetching] = useState(fitting.length > 0);

  useEffect(() => {
    if (!forwarded || fitting.length === 0) return;
    let isClosed = false;
    const fetchAll = async () => {
      for (const attachment of fitting) {
        const filename = nameOf(attachment);
        try {
          const { contentType, base64Data } = await emailHttpSource.getAttachment(
            forwarded.id,
            attachment.index,
          );
          if (isClosed) return;
          setFiles((before) => [...before, fileOf({ filename, contentType, base64Data })]);
        } catch (error) {
          if (isClosed) return;
          tellFailure(`Could not attach ${filename}`, error);
          setLeftBehind((before) => [...before, filename]);
        }
      }
      setIsFetching(false);
    };
    fetchAll();
    return () => {
      isClosed = true;
    };
  }, [forwarded, fitting]);

  async function pick() {
    try {
      const picked = await window.api.pickFile();
      if (!picked) return;
      const { fileName: filename, mimeType: contentType, base64Data } = picked;
      const file = fileOf({ filename, contentType, base64Data });
      if (file.sizeBytes <= MAX_ATTACHMENT_BYTES) return setFiles((before) => [...before, file]);
      useToastStore.getState().push({
        title: "Attachment too large",
        body: `${filename} is ${formatSize(file.sizeBytes)} — the limit is ${formatSize(MAX_ATTACHMENT_BYTES)}.`,
        tone: "danger",
      });
    } catch (error) {
      tellFailure("Could not attach file", error);
    }
  }

  return {
    files,
    /** Forwarded files that don't go along. */
    leftBehind,
    isFetching,
    pick,
    remove: (id: string) => setFiles((before) => before.filter((file) => file.id !== id)),
  };
}
