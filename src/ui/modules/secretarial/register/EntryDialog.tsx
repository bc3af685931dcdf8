import { Fragment, useMemo, useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SecretarialRecord } from "@/contract/secretarialRecords";
import { isSameValue } from "@/rules/changes/mergeChanges";
import { describe } from "@/rules/secretarial/catalogue";
import {
  type AutofilledDraft,
  applyTypedValues,
  checksFor,
  createEntryDraft,
  duesFor,
  fieldValueFormatter,
  pruneHidden,
  validateEntry,
  visible,
  visibleFields,
} from "@/rules/secretarial/common/evaluation";
import type {
  EntryProblem,
  RegisterDef,
  RegisterEntry,
  RulesContext,
} from "@/rules/secretarial/common/model";
import { norm } from "@/rules/secretarial/common/textAndNumbers";
import { updateClassNames } from "@/rules/secretarial/registers/classes";
import { usePermissions } from "@/ui/data/authStore";
import {
  readSecretarialRecord,
  useCreateSecretarialRecord,
  useUpdateSecretarialRecord,
} from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useToday } from "@/ui/kit/useToday";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { useFocusFirstError } from "@/ui/records/useRecordForm";
import { reportIncompleteInput, useSaving } from "@/ui/records/useSaving";
import { CheckList } from "./CheckList";
import { DeleteEntryDialog } from "./DeleteEntryDialog";
import { EntryDocuments } from "./EntryDocuments";
import { FieldInput } from "./FieldInput";
import { FilingTimeline } from "./FilingTimeline";
import { SectionLabel } from "./SectionLabel";
import { useVersionedForm, type VersionedRecord } from "./useVersionedForm";

interface EntryDialogProps {
  company: SecretarialCompany;
  def: RegisterDef;
  /** The register's title. */
  title: string;
  book: RegisterBook;
  /** Undefined for a new entry. */
  recordId?: string;
  onClose: () => void;
}

/** The dialog for one entry of any register, with its values, findings, deadlines and documents. */
export const EntryDialog = ({ recordId, ...dialog }: EntryDialogProps) =>
  recordId ? (
    <OpenRecord record={dialog.book.recordById(recordId)} noun="entry">
      {(record) => <EntryForm {...dialog} record={record} />}
    </OpenRecord>
  ) : (
    <EntryForm {...dialog} />
  );

const toVersionedRecord = ({ id, version, data }: SecretarialRecord): VersionedRecord => ({
  id,
  version,
  values: { ...data, id },
});

/** The user's changes to an entry. After each change, all of them are applied to the original entry again. */
interface EntryEdits {
  /** The values that the user has typed, in the order of typing. */
  typed: RegisterEntry;
  original: AutofilledDraft;
  /** The original entry with the typed values, and with the values that follow from them. */
  filled: AutofilledDraft;
  /** The company's registers, as they were when the automatic values in `filled` were calculated from them. */
  ctx: RulesContext;
}

interface EntryFormProps extends Omit<EntryDialogProps, "recordId"> {
  record?: SecretarialRecord;
}

function EntryForm({ company, def, title, book, record, onClose }: EntryFormProps) {
  const { ctx } = book;
  const { can } = usePermissions();
  const newEntry = useMemo(() => createEntryDraft(def, ctx), [def, ctx]);
  const dialogKey = `${company.id} ${def.key}`;
  const form = useVersionedForm({
    dialogKey,
    record: record && toVersionedRecord(record),
    newRecordValues: newEntry.draft,
    findLatest: (id) => {
      const latestRecord = book.recordById(id);
      return latestRecord && toVersionedRecord(latestRecord);
    },
    readStored: async (id) => toVersionedRecord(await readSecretarialRecord(company.id, id)),
    formatValue: fieldValueFormatter(def.fields),
  });
  const draft: RegisterEntry = form.values;
  const originalEntry = record ? { draft, auto: new Set<string>() } : newEntry;
  const noEdits: EntryEdits = { typed: {}, original: originalEntry, filled: originalEntry, ctx };
  const [edits, setEdits] = useDialogState(`${dialogKey} ${record?.id} typing`, noEdits);
  const [problem, setProblem] = useState<EntryProblem>();
  useFocusFirstError(problem);
  const [isDeleting, setIsDeleting] = useState(false);

  const storedRecord = form.storedRecord;
  const canWrite = can("secretarial", storedRecord ? "edit" : "create");
  const checks = useMemo(() => checksFor(def, draft, ctx), [def, draft, ctx]);
  const today = useToday();
  const dues = useMemo(() => duesFor(def, draft, ctx, today), [def, draft, ctx, today]);

  function applyEdits(newEdits: Omit<EntryEdits, "filled">) {
    const filled = applyTypedValues(def, newEdits.original, newEdits.typed, newEdits.ctx);
    setEdits({ ...newEdits, filled });
    form.setValues(filled.draft);
  }

  function changeField(key: string, value: string) {
    const { original, filled } = edits;
    const keys = Object.keys({ ...filled.draft, ...draft });
    // Values that another user has saved in the meantime count as stored, not as typed.
    const otherUsersKeys = keys.filter((name) => !isSameValue(draft[name], filled.draft[name]));
    const otherUsersValues = Object.fromEntries(otherUsersKeys.map((name) => [name, draft[name]]));
    const otherTyped = Object.entries(edits.typed).filter(
      ([name]) => name !== key && !otherUsersKeys.includes(name),
    );
    applyEdits({
      typed: { ...Object.fromEntries(otherTyped), [key]: value },
      original: { ...original, draft: { ...original.draft, ...otherUsersValues } },
      // An entry that was added by uploading a document keeps the earlier context. Otherwise its automatic
      // numbers, such as the folio, would change after another user has added an entry.
      ctx: record ? ctx : edits.ctx,
    });
  }

  function validateValues(values: RegisterEntry): EntryProblem | undefined {
    const foundProblem = validateEntry(def, values, ctx);
    setProblem(foundProblem);
    return foundProblem;
  }

  const create = useCreateSecretarialRecord();
  const update = useUpdateSecretarialRecord();
  const createEntry = (data: Record<string, unknown>) =>
    create.mutateAsync({ companyId: company.id, register: def.key, data });

  const { save, isSaving } = useSaving(
    async (values: RegisterEntry) => {
      const savedValues = storedRecord
        ? await form.update(storedRecord, values, async (mergedValues, { id, version }) => {
            // The values may be invalid in combination with another user's changes.
            const foundProblem = validateValues(mergedValues);
            if (foundProblem) throw new Error(foundProblem.message);
            await update.mutateAsync({ id, version, data: pruneHidden(def, mergedValues, ctx) });
            return mergedValues;
          })
        : values;
      if (!storedRecord) await createEntry(pruneHidden(def, values, ctx));
      return checksFor(def, savedValues, ctx).filter(({ lv }) => lv === "bad").length;
    },
    {
      successMessage: (issues) => ({
        title: storedRecord ? "Saved" : "Entry added",
        ...(issues > 0 && {
          body: `Saved with ${issues} issue${issues > 1 ? "s" : ""} flagged.`,
          tone: "warning",
        }),
      }),
      errorTitle: "Could not save entry",
      form,
      close: onClose,
    },
  );

  /**
   * Returns the id of the record to which a document is attached. A new entry is saved first. Returns undefined if it
   * can't be saved yet.
   */
  async function getRecordIdForDocument(): Promise<string | undefined> {
    if (storedRecord) return storedRecord.id;
    if (reportIncompleteInput()) return undefined;
    const foundProblem = validateValues(draft);
    const { push } = useToastStore.getState();
    if (foundProblem) {
      push({ title: "Complete the entry first", body: foundProblem.message, tone: "warning" });
      return undefined;
    }
    const { id, version } = await createEntry(pruneHidden(def, draft, ctx));
    form.markSaved(draft, { id, version, values: { ...draft, id } });
    const addId = ({ draft, auto }: AutofilledDraft) => ({ draft: { ...draft, id }, auto });
    setEdits((current) => ({ ...current, original: addId(current.original), filled: addId(current.filled) }));
    push({ title: "Entry added", body: "Now attach the document.", tone: "success" });
    return id;
  }

  function validateAndSave() {
    if (!validateValues(draft)) save(draft);
  }

  // Uploading a document can also add the entry.
  const isSavingEntry = isSaving || create.isPending;
  // After a change in the registers, the automatic values of a new entry are filled in again. While the entry is being
  // added, the change is the entry itself.
  if (ctx !== edits.ctx && !storedRecord && !isSavingEntry) {
    const typed = updateClassNames(def.key, edits.typed, { before: edits.ctx, after: ctx });
    applyEdits({ typed, original: newEntry, ctx });
  }

  // The rules correct the spelling of a class's name. While the user is typing it, the field shows the typed text.
  const [[lastKey, lastText] = ["", ""]] = Object.entries(edits.typed).slice(-1);
  const shownValues =
    lastText && norm(lastText) === norm(draft[lastKey]) ? { ...draft, [lastKey]: lastText } : draft;

  const visibleSlots = def.docs.filter((slot) => visible(slot, draft, ctx));
  return (
    <>
      <EditDialog
        title={storedRecord ? describe(def.key, draft, ctx) || title : "New entry"}
        subtitle={storedRecord ? `${canWrite ? "Edit" : "View"} entry · ${title}` : title}
        width={760}
        form={form}
        onClose={onClose}
        onSave={canWrite ? validateAndSave : undefined}
        isSaving={isSavingEntry}
        saveLabel={storedRecord ? "Save changes" : "Add entry"}
        footerStart={
          storedRecord &&
          can("secretarial", "delete") && (
            <Button size="sm" variant="quietDanger" className="-ml-2.5" onClick={() => setIsDeleting(true)}>
              Delete entry
            </Button>
          )
        }
      >
        <FieldGrid>
          {visibleFields(def, draft, ctx).map((field) => (
            <Fragment key={field.k}>
              {field.section && <SectionLabel className="col-span-2">{field.section}</SectionLabel>}
              <FieldInput
                field={field}
                draft={shownValues}
                ctx={ctx}
                onChange={changeField}
                error={problem?.field === field.k ? problem.message : form.fieldError(field.k)}
                isAutoFilled={edits.filled.auto.has(field.k)}
              />
            </Fragment>
          ))}
        </FieldGrid>
        {checks.length > 0 && (
          <>
            <SectionLabel>Checks against other registers</SectionLabel>
            <CheckList checks={checks} />
          </>
        )}
        <FilingTimeline dues={dues} />
        <SectionLabel>Documents</SectionLabel>
        <EntryDocuments
          slots={visibleSlots}
          documents={book.docsFor(storedRecord?.id)}
          getRecordIdForDocument={getRecordIdForDocument}
          canUpload={can("secretarial", "edit") && (!!storedRecord || can("secretarial", "create"))}
          isSaving={isSaving}
        />
        {!storedRecord && canWrite && visibleSlots.length > 0 && (
          <p className="mt-2 text-faint text-small">
            Uploading a document adds the entry first; the form stays open so you can attach the rest.
          </p>
        )}
      </EditDialog>
      {isDeleting && storedRecord && (
        <DeleteEntryDialog
          recordId={storedRecord.id}
          onDeleted={onClose}
          onClose={() => setIsDeleting(false)}
        />
      )}
    </>
  );
}
