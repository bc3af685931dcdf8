import { useEffect, useState } from "react";
import { FILE_LIMITS } from "@/contract/constants/files";
import type { EmailMessage } from "@/contract/emailMessages";
import { splitByMailLimits } from "@/rules/email/splitByMailLimits";
import { emailHttpSource } from "@/ui/data/email";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { formatSize } from "@/ui/records/useStoredFiles";

interface MailFile {
  id: string;
  filename: string;
  contentType: string;
  base64Data: string;
  sizeBytes: number;
}

const decodedSize = (base64Length: number) => Math.ceil((base64Length * 3) / 4);

const createMailFile = (file: Pick<MailFile, "filename" | "contentType" | "base64Data">): MailFile => ({
  id: crypto.randomUUID(),
  ...file,
  sizeBytes: decodedSize(file.base64Data.length),
});

const attachmentName = ({ filename, index }: { filename?: string; index: number }) =>
  filename || `attachment-${index}`;

/** The attachments of a message that is being written. A forward starts with the attachments of the original. */
export function useMailFiles(dialogKey: string, forwardedMessage?: EmailMessage) {
  const [files, setFiles] = useDialogState<MailFile[]>(`${dialogKey} files`, []);
  const [{ accepted, omitted }] = useState(() => {
    const isAttached = (filename: string) => files.some((file) => file.filename === filename);
    return splitByMailLimits(
      (forwardedMessage?.attachments ?? []).filter((file) => !isAttached(attachmentName(file))),
    );
  });
  const [notAttached, setNotAttached] = useState(() =>
    omitted.map((file) => `${attachmentName(file)} (${formatSize(file.size)})`),
  );
  const [pendingCount, setPendingCount] = useState(accepted.length);

  useEffect(() => {
    if (!forwardedMessage || accepted.length === 0) return;
    let isClosed = false;
    const attachForwardedFiles = async () => {
      for (const attachment of accepted) {
        const filename = attachmentName(attachment);
        try {
          const { contentType, base64Data } = await emailHttpSource.getAttachment(
            forwardedMessage.id,
            attachment.index,
          );
          if (isClosed) return;
          setFiles((previous) => [...previous, createMailFile({ filename, contentType, base64Data })]);
        } catch (error) {
          if (isClosed) return;
          showErrorToast(`Could not attach ${filename}`, error);
          setNotAttached((previous) => [...previous, filename]);
        }
        setPendingCount((previous) => previous - 1);
      }
    };
    attachForwardedFiles();
    return () => {
      isClosed = true;
    };
  }, [forwardedMessage, accepted, setFiles]);

  async function addFile() {
    setPendingCount((previous) => previous + 1);
    try {
      const pickedFile = await window.api.pickFile();
      if (!pickedFile) return;
      const { fileName: filename, mimeType: contentType, base64Data } = pickedFile;
      if (base64Data.length <= FILE_LIMITS.mailAttachment) {
        return setFiles((previous) => [...previous, createMailFile({ filename, contentType, base64Data })]);
      }
      const [size, limit] = [base64Data.length, FILE_LIMITS.mailAttachment].map(decodedSize).map(formatSize);
      useToastStore.getState().push({
        title: "Attachment too large",
        body: `${filename} is ${size} — the limit is ${limit}.`,
        tone: "danger",
      });
    } catch (error) {
      showErrorToast("Could not attach file", error);
    } finally {
      setPendingCount((previous) => previous - 1);
    }
  }

  return {
    files,
    /** The names of the original's attachments that couldn't be attached. */
    notAttached,
    /** Whether files are still being added. A message that is sent now would lack them. */
    isAttaching: pendingCount > 0,
    addFile,
    removeFile: (id: string) => setFiles((previous) => previous.filter((file) => file.id !== id)),
  };
}
