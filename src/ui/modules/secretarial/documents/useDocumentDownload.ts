import type { DocBlock } from "@/rules/secretarial/documents/blocks";
import { landscapeBox } from "@/rules/secretarial/documents/letterheadGeometry";
import type { ResolvedLetterhead } from "@/rules/secretarial/documents/letterheads";
import { useSaving } from "@/ui/records/useSaving";
import { savePdf, saveWord } from "./saveDocument";

/** By the ending of its name. */
export type FileKind = "pdf" | "docx";
export const FILE_NAMES: Record<FileKind, string> = { pdf: "PDF", docx: "Word" };

interface Download {
  kind: FileKind;
  blocks: readonly DocBlock[];
  letterhead: ResolvedLetterhead;
  /** The file's, without its ending. */
  name: string;
  landscape?: boolean;
}

/** Saves a document as a file, and says so. */
export function useDocumentDownload(onSaved?: () => void) {
  const { save, isSaving } = useSaving(
    async ({ kind, blocks, letterhead, name, landscape }: Download) => {
      const saveAs = kind === "pdf" ? savePdf : saveWord;
      const { headerBox, footerBox } = letterhead;
      const placed = landscape
        ? {
            ...letterhead,
            headerBox: headerBox && landscapeBox(headerBox),
            footerBox: footerBox && landscapeBox(footerBox),
          }
        : letterhead;
      return (await saveAs(blocks, placed, `${name}.${kind}`, landscape)) && kind;
    },
    {
      successMessage: (kind) => kind && (kind === "pdf" ? "PDF saved" : "Word file saved"),
      errorTitle: "Could not build the file",
      close: (kind) => kind && onSaved?.(),
    },
  );
  return { download: save, isBuilding: isSaving };
}
