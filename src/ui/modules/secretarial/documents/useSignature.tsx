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
import { FILE_NAMES, type FileKind } from "./useDocumentDownload";

/**
 * Asks who signs a document that has no form of its own, before it is saved. What was filled in stays for the next one.
 *
 *     const signature = useSignature(book, (kind, signer) => download({ kind, blocks: capBlocks(signer), … }));
 *     <Button onClick={() => signature.ask("pdf")}>Download PDF</Button>
 *     {signature.dialog}
 */
export function useSignature(book: RegisterBook, onSign: (kind: FileKind, signer: DraftValues) => void) {
  const [filledIn, setFilledIn] = useDialogState<DraftValues>("signature", {});
  const [signDate, setSignDate] = useStateWithDefault(useToday());
  const signer = { ...filledIn, signDate };
  const [kind, ask] = useState<FileKind>();
  return {
    ask,
    dialog: kind && (
      <SignDialog
        book={book}
        label={FILE_NAMES[kind]}
        signer={signer}
        isChanged={SIGNATURE_ONLY.some(({ k }) => k !== "signDate" && str(filledIn[k]))}
        onChange={(next) => {
          setFilledIn(next);
          setSignDate(str(next.signDate));
        }}
        onSign={() => {
          ask(undefined);
          onSign(kind, signer);
        }}
        onClose={() => ask(undefined)}
      />
    ),
  };
}

interface SignDialogProps {
  book: RegisterBook;
  /** What kind of file is made. */
  label: string;
  signer: DraftValues;
  isChanged: boolean;
  onChange: (signer: DraftValues) => void;
  onSign: () => void;
  onClose: () => void;
}

function SignDialog({ book: { ctx }, label, signer, isChanged, onChange, onSign, onClose }: SignDialogProps) {
  const [problem, setProblem] = useState("");
  const formId = useId();

  function change(key: string, value: string) {
    const next = { ...signer, [key]: value };
    signAuto(next, key, ctx);
    onChange(next);
  }
  function sign(event: FormEvent) {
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
      // The next opening shows it again.
      closesOnEscape
      footer={
        <>
          <p role="alert" className="mr-auto self-center text-danger text-small">
            {problem}
          </p>
          <Button size="sm" variant="primary" type="submit" form={formId}>
            Download {label}
          </Button>
        </>
      }
    >
      <p className="mb-4 text-subtle">
        Who signs the cap table? The details are filled in from the Directors and KMP register and can be
        edited.
      </p>
      <form id={formId} noValidate onSubmit={sign}>
        <FieldGrid>
          {SIGNATURE_ONLY.map((field) => (
            <DraftFieldInput key={field.k} field={field} values={signer} ctx={ctx} onChange={change} />
          ))}
        </FieldGrid>
      </form>
    </Dialog>
  );
}
