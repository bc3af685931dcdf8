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

const bytesIn = (base64Length: number) => Math.ceil((base64Length * 3) / 4);

const fileOf = (file: Pick<MailFile, "filename" | "contentType" | "base64Data">): MailFile => ({
  id: crypto.randomUUID(),
  ...file,
  sizeBytes: bytesIn(file.base64Data.length),
});

const nameOf = ({ filename, index }: { filename?: string; index: number }) =>
  filename || `attachment-${index}`;

/** What goes along with a mail that is written, which for a forwarded one begins with what came with it. */
export function useMailFiles(place: string, forwarded?: EmailMessage) {
  const [files, setFiles] = useDialogState<MailFile[]>(`${place} files`, []);
  const [{ accepted, omitted }] = useState(() => {
    const isHere = (filename: string) => files.some((file) => file.filename === filename);
    return splitByMailLimits((forwarded?.attachments ?? []).filter((file) => !isHere(nameOf(file))));
  });
  const [leftBehind, setLeftBehind] = useState(() =>
    omitted.map((file) => `${nameOf(file)} (${formatSize(file.size)})`),
  );
  const [onTheirWay, setOnTheirWay] = useState(accepted.length);

  useEffect(() => {
    if (!forwarded || accepted.length === 0) return;
    let isClosed = false;
    const fetchAll = async () => {
      for (const attachment of accepted) {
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
          showErrorToast(`Could not attach ${filename}`, error);
          setLeftBehind((before) => [...before, filename]);
        }
        setOnTheirWay((before) => before - 1);
      }
    };
    fetchAll();
    return () => {
      isClosed = true;
    };
  }, [forwarded, accepted, setFiles]);

  async function pick() {
    setOnTheirWay((before) => before + 1);
    try {
      const picked = await window.api.pickFile();
      if (!picked) return;
      const { fileName: filename, mimeType: contentType, base64Data } = picked;
      if (base64Data.length <= FILE_LIMITS.mailAttachment) {
        return setFiles((before) => [...before, fileOf({ filename, contentType, base64Data })]);
      }
      const [size, limit] = [base64Data.length, FILE_LIMITS.mailAttachment].map(bytesIn).map(formatSize);
      useToastStore.getState().push({
        title: "Attachment too large",
        body: `${filename} is ${size} — the limit is ${limit}.`,
        tone: "danger",
      });
    } catch (error) {
      showErrorToast("Could not attach file", error);
    } finally {
      setOnTheirWay((before) => before - 1);
    }
  }

  return {
    files,
    /** Forwarded files that don't go along. */
    leftBehind,
    /** A mail that is sent now would go without them. */
    isAttaching: onTheirWay > 0,
    pick,
    remove: (id: string) => setFiles((before) => before.filter((file) => file.id !== id)),
  };
}
