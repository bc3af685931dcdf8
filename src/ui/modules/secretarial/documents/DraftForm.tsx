import { use, useEffect, useMemo, useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { isDate } from "@/rules/secretarial/common/dates";
import {
  type DraftDef,
  type DraftValues,
  draftProblems,
  isField,
  missingFields,
  setDraftValue,
  updateFromRegisters,
  valuesFromRegisters,
} from "@/rules/secretarial/documents/drafts";
import { usePermissions } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { type RegisterBook, slug } from "@/ui/modules/secretarial/registerBook";
import { FieldGrid } from "@/ui/records/FormSection";
import { OpenRecordContext, UnavailableRecordNote } from "@/ui/records/OpenRecord";
import { useFocusFirstError } from "@/ui/records/useRecordForm";
import { reportIncompleteInput } from "@/ui/records/useSaving";
import { DocPreview } from "./DocPreview";
import { DraftFieldInput } from "./DraftFieldInput";
import { LetterheadPicker } from "./LetterheadPicker";
import { type FileKind, useDocumentDownload } from "./useDocumentDownload";
import type { DraftState } from "./useDraftState";
import { useLetterheadChoice } from "./useLetterheadChoice";

interface DraftFormProps {
  company: SecretarialCompany;
  book: RegisterBook;
  def: DraftDef;
  draft: DraftState;
  onChange: (draft: DraftState) => void;
}

/** The form to write a document, with a preview and the buttons to download it. */
export function DraftForm({ company, book, def, draft, onChange }: DraftFormProps) {
  const { ctx } = book;
  const { can } = usePermissions();
  const { unavailableReason } = use(OpenRecordContext);
  const { values: draftValues, registerValues } = draft;
  // Another user may have changed the registers since the draft was started, for example a director's address.
  const values = useMemo(
    () =>
      draftValues
        ? updateFromRegisters(draftValues, registerValues ?? {}, valuesFromRegisters(def, draftValues, ctx))
        : def.init(ctx),
    [draftValues, registerValues, def, ctx],
  );
  const blocks = useMemo(() => def.blocks(values, ctx), [def, values, ctx]);
  const asOf = values[def.dateKey ?? "mDate"];
  const letterhead = useLetterheadChoice(company, book, isDate(asOf) ? asOf : undefined);
  const [downloadedValues, setDownloadedValues] = useState<DraftValues>();
  const { download, isBuilding } = useDocumentDownload(() => setDownloadedValues(draftValues));
  // biome-ignore lint/correctness/useExhaustiveDependencies: once after each download, with the current draft
  useEffect(() => {
    if (downloadedValues) onChange({ ...draft, before: downloadedValues });
  }, [downloadedValues]);
  /** The keys of the required fields that were empty when the user last tried to download the document. */
  const [missing, setMissing] = useState<readonly string[]>([]);
  useFocusFirstError(missing);

  function changeField(key: string, value: string) {
    const newValues = setDraftValue(def, values, key, value, ctx);
    onChange({
      before: draft.before ?? values,
      values: newValues,
      registerValues: valuesFromRegisters(def, newValues, ctx),
    });
  }
  function downloadFile(kind: FileKind) {
    if (reportIncompleteInput()) return;
    const problems = draftProblems(def, values);
    setMissing(missingFields(def, values));
    if (problems.length) {
      const more = problems.length > 4 ? ` and ${problems.length - 4} more` : "";
      const body = problems.slice(0, 4).join(", ") + more;
      useToastStore.getState().push({ title: "Please fill in", body, tone: "warning" });
      return;
    }
    const name = `${slug(company.name)}-${def.file(values)}`;
    download({ kind, blocks, letterhead: letterhead.lh, name });
  }

  return (
    <>
      {unavailableReason && (
        <div className="flex shrink-0">
          <UnavailableRecordNote reason={unavailableReason} />
        </div>
      )}
      {ctx.all("directors").length === 0 && (
        <p className="shrink-0 text-danger">
          No current directors are recorded. Add them in the Directors and KMP register, with their DIN and
          residential address, so they can be selected here.
        </p>
      )}
      <div className="grid min-h-0 flex-1 grid-cols-2 grid-rows-[auto_minmax(0,1fr)] gap-x-5 gap-y-3 max-[1279px]:flex max-[1279px]:flex-none max-[1279px]:flex-col">
        <div className="col-start-2 flex flex-wrap items-center gap-2">
          <LetterheadPicker {...letterhead} />
          {can("secretarial", "export") && (
            <div className="ml-auto flex gap-2">
              <Button
                variant="primary"
                disabled={isBuilding || !!unavailableReason}
                onClick={() => downloadFile("pdf")}
              >
                Download PDF
              </Button>
              <Button disabled={isBuilding || !!unavailableReason} onClick={() => downloadFile("docx")}>
                Download Word
              </Button>
            </div>
          )}
        </div>
        <section
          aria-label="Fields"
          className="col-start-1 row-span-2 row-start-1 max-h-full self-start overflow-y-auto max-[1279px]:self-stretch rounded-card border border-faint bg-card p-4 shadow-card"
        >
          <FieldGrid>
            {def.fields.map((field) =>
              !isField(field) ? (
                <h3
                  key={field.sec}
                  className="col-span-2 -mb-1 font-semibold text-heading text-primary not-first:mt-2"
                >
                  {field.sec}
                </h3>
              ) : (
                (field.show?.(values) ?? true) && (
                  <DraftFieldInput
                    key={field.k}
                    field={field}
                    values={values}
                    ctx={ctx}
                    onChange={changeField}
                    isMissing={missing.includes(field.k)}
                  />
                )
              ),
            )}
          </FieldGrid>
        </section>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it */}
        <section aria-label="Preview" tabIndex={0} className="col-start-2 overflow-y-auto">
          <DocPreview lh={letterhead.lh} blocks={blocks} />
          <p className="mt-3 text-small text-subtle">
            Highlighted text in square brackets is still to be filled in. Documents are produced on the
            company letterhead. The PDF and Word downloads ask for anything missing first. Directors'
            designation, DIN and address come from the Directors and KMP register.
          </p>
        </section>
      </div>
    </>
  );
}
