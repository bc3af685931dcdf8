import type { DocBlock } from "@/rules/secretarial/documents/blocks";
import { landscapeBox } from "@/rules/secretarial/documents/letterheadGeometry";
import type { ResolvedLetterhead } from "@/rules/secretarial/documents/letterheads";
import { useSaving } from "@/ui/records/useSaving";
import { savePdf, saveWord } from "./saveDocument";

/** The file's extension. */
export type FileKind = "pdf" | "docx";
export const FILE_KIND_LABELS: Record<FileKind, string> = { pdf: "PDF", docx: "Word" };

interface DownloadRequest {
  kind: FileKind;
  blocks: readonly DocBlock[];
  letterhead: ResolvedLetterhead;
  /** The name of the file, without the extension. */
  name: string;
  landscape?: boolean;
}

/** Creates a document as a PDF or Word file, and saves it. */
export function useDocumentDownload(onSaved?: () => void) {
  const { save, isSaving } = useSaving(
    async ({ kind, blocks, letterhead, name, landscape }: DownloadRequest) => {
      const saveFile = kind === "pdf" ? savePdf : saveWord;
      const { headerBox, footerBox } = letterhead;
      const fittedLetterhead = landscape
        ? {
            ...letterhead,
            headerBox: headerBox && landscapeBox(headerBox),
            footerBox: footerBox && landscapeBox(footerBox),
          }
        : letterhead;
      return (await saveFile(blocks, fittedLetterhead, `${name}.${kind}`, landscape)) && kind;
    },
    {
      successMessage: (kind) => kind && (kind === "pdf" ? "PDF saved" : "Word file saved"),
      errorTitle: "Could not build the file",
      close: (kind) => kind && onSaved?.(),
    },
  );
  return { download: save, isBuilding: isSaving };
}
