import { type FormEvent, useId, useState } from "react";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import type { DraftValues } from "@/rules/secretarial/documents/drafts";
import { SIGNATURE_ONLY, signAuto, signatureMissing } from "@/rules/secretarial/documents/signing";
import { Button } from "@/ui/kit/Button";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { useToday } from "@/ui/kit/useToday";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { FieldGrid } from "@/ui/records/FormSection";
import { reportIncompleteInput } from "@/ui/records/useSaving";
import { DraftFieldInput } from "./DraftFieldInput";
import { FILE_KIND_LABELS, type FileKind } from "./useDocumentDownload";

/**
 * Asks who signs a document without a form of its own, before it is downloaded. The dialog shows the same details again
 * for the next download.
 *
 *     const signature = useSignatureDialog(book, (kind, signer) => download({ kind, blocks: capBlocks(signer), … }));
 *     <Button onClick={() => signature.open("pdf")}>Download PDF</Button>
 *     {signature.dialog}
 */
export function useSignatureDialog(
  book: RegisterBook,
  onSign: (kind: FileKind, signer: DraftValues) => void,
) {
  const [signerDetails, setSignerDetails] = useDialogState<DraftValues>("signature", {});
  const [signDate, setSignDate] = useStateWithDefault(useToday());
  const signer = { ...signerDetails, signDate };
  const [kind, open] = useState<FileKind>();
  return {
    open,
    dialog: kind && (
      <SignatureDialog
        book={book}
        fileKindLabel={FILE_KIND_LABELS[kind]}
        signer={signer}
        isChanged={SIGNATURE_ONLY.some(({ k }) => k !== "signDate" && str(signerDetails[k]))}
        onChange={(next) => {
          setSignerDetails(next);
          setSignDate(str(next.signDate));
        }}
        onSign={() => {
          open(undefined);
          onSign(kind, signer);
        }}
        onClose={() => open(undefined)}
      />
    ),
  };
}

interface SignatureDialogProps {
  book: RegisterBook;
  /** "PDF" or "Word". */
  fileKindLabel: string;
  signer: DraftValues;
  isChanged: boolean;
  onChange: (signer: DraftValues) => void;
  onSign: () => void;
  onClose: () => void;
}

function SignatureDialog({
  book: { ctx },
  fileKindLabel,
  signer,
  isChanged,
  onChange,
  onSign,
  onClose,
}: SignatureDialogProps) {
  const [problem, setProblem] = useState("");
  const formId = useId();

  function changeField(key: string, value: string) {
    const newSigner = { ...signer, [key]: value };
    signAuto(newSigner, key, ctx);
    onChange(newSigner);
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    if (reportIncompleteInput()) return;
    const missing = signatureMissing(signer);
    if (missing.length) setProblem(`Please fill in: ${missing.join(", ")}`);
    else onSign();
  }

  return (
    <Dialog
      title="Signature"
      subtitle="Cap table"
      width={620}
      onClose={onClose}
      hasUnsavedInput={isChanged}
      // Nothing is lost, because the dialog shows the typed details again when it is opened.
      closesOnEscape
      footer={
        <>
          <p role="alert" className="mr-auto self-center text-danger text-small">
            {problem}
          </p>
          <Button size="sm" variant="primary" type="submit" form={formId}>
            Download {fileKindLabel}
          </Button>
        </>
      }
    >
      <p className="mb-4 text-subtle">
        Who signs the cap table? The details are filled in from the Directors and KMP register and can be
        edited.
      </p>
      <form id={formId} noValidate onSubmit={submit}>
        <FieldGrid>
          {SIGNATURE_ONLY.map((field) => (
            <DraftFieldInput key={field.k} field={field} values={signer} ctx={ctx} onChange={changeField} />
          ))}
        </FieldGrid>
      </form>
    </Dialog>
  );
}
