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
import { useVersionedForm, type Versioned } from "./useVersionedForm";

interface EntryDialogProps {
  company: SecretarialCompany;
  def: RegisterDef;
  /** The register's. */
  title: string;
  book: RegisterBook;
  /** None for a new entry. */
  recordId?: string;
  onClose: () => void;
}

/** One entry of any register: its values, what follows from them, and its documents. */
export const EntryDialog = ({ recordId, ...dialog }: EntryDialogProps) =>
  recordId ? (
    <OpenRecord record={dialog.book.recordById(recordId)} noun="entry">
      {(record) => <EntryForm {...dialog} record={record} />}
    </OpenRecord>
  ) : (
    <EntryForm {...dialog} />
  );

const versioned = ({ id, version, data }: SecretarialRecord): Versioned => ({
  id,
  version,
  values: { ...data, id },
});

/** What the user has typed and into what, with the entry that followed from it in the book of that moment. */
interface Typing {
  typed: RegisterEntry;
  into: AutofilledDraft;
  filled: AutofilledDraft;
  ctx: RulesContext;
}

interface EntryFormProps extends Omit<EntryDialogProps, "recordId"> {
  record?: SecretarialRecord;
}

function EntryForm({ company, def, title, book, record, onClose }: EntryFormProps) {
  const { ctx } = book;
  const { can } = usePermissions();
  const opened = useMemo(() => createEntryDraft(def, ctx), [def, ctx]);
  const place = `${company.id} ${def.key}`;
  const form = useVersionedForm({
    place,
    record: record && versioned(record),
    start: opened.draft,
    newest: (id) => {
      const known = book.recordById(id);
      return known && versioned(known);
    },
    read: async (id) => versioned(await readSecretarialRecord(company.id, id)),
    inWords: fieldValueFormatter(def.fields),
  });
  const draft: RegisterEntry = form.values;
  const entry = record ? { draft, auto: new Set<string>() } : opened;
  const untouched: Typing = { typed: {}, into: entry, filled: entry, ctx };
  const [typing, setTyping] = useDialogState(`${place} ${record?.id} typing`, untouched);
  const [problem, setProblem] = useState<EntryProblem>();
  useFocusFirstError(problem);
  const [isDeleting, setIsDeleting] = useState(false);

  const saved = form.filledBy;
  const canWrite = can("secretarial", saved ? "edit" : "create");
  const checks = useMemo(() => checksFor(def, draft, ctx), [def, draft, ctx]);
  const today = useToday();
  const dues = useMemo(() => duesFor(def, draft, ctx, today), [def, draft, ctx, today]);

  function fill(next: Omit<Typing, "filled">) {
    const filled = applyTypedValues(def, next.into, next.typed, next.ctx);
    setTyping({ ...next, filled });
    form.change(filled.draft);
  }

  function change(key: string, value: string) {
    const { into, filled } = typing;
    const names = Object.keys({ ...filled.draft, ...draft });
    // Values that another user has saved since then count as stored, not as typed.
    const theirs = names.filter((name) => !isSameValue(draft[name], filled.draft[name]));
    const stored = Object.fromEntries(theirs.map((name) => [name, draft[name]]));
    const others = Object.entries(typing.typed).filter(([name]) => name !== key && !theirs.includes(name));
    fill({
      typed: { ...Object.fromEntries(others), [key]: value },
      into: { ...into, draft: { ...into.draft, ...stored } },
      // What a document has added on the way keeps its numbers, though a colleague may have taken the next ones.
      ctx: record ? ctx : typing.ctx,
    });
  }

  function findProblem(values: RegisterEntry): EntryProblem | undefined {
    const found = validateEntry(def, values, ctx);
    setProblem(found);
    return found;
  }

  const create = useCreateSecretarialRecord();
  const update = useUpdateSecretarialRecord();
  const add = (data: Record<string, unknown>) =>
    create.mutateAsync({ companyId: company.id, register: def.key, data });

  const { save, isSaving } = useSaving(
    async (values: RegisterEntry) => {
      const kept = saved
        ? await form.update(saved, values, async (both, { id, version }) => {
            // What a colleague has changed may not go together with it.
            const found = findProblem(both);
            if (found) throw new Error(found.message);
            await update.mutateAsync({ id, version, data: pruneHidden(def, both, ctx) });
            return both;
          })
        : values;
      if (!saved) await add(pruneHidden(def, values, ctx));
      return checksFor(def, kept, ctx).filter(({ lv }) => lv === "bad").length;
    },
    {
      successMessage: (issues) => ({
        title: saved ? "Saved" : "Entry added",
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

  /** The entry that a document is attached to: a new one is saved first. */
  async function recordForDocument(): Promise<string | undefined> {
    if (saved) return saved.id;
    if (reportIncompleteInput()) return undefined;
    const found = findProblem(draft);
    const { push } = useToastStore.getState();
    if (found) {
      push({ title: "Complete the entry first", body: found.message, tone: "warning" });
      return undefined;
    }
    const { id, version } = await add(pruneHidden(def, draft, ctx));
    form.saved(draft, { id, version, values: { ...draft, id } });
    const withId = ({ draft, auto }: AutofilledDraft) => ({ draft: { ...draft, id }, auto });
    setTyping((now) => ({ ...now, into: withId(now.into), filled: withId(now.filled) }));
    push({ title: "Entry added", body: "Now attach the document.", tone: "success" });
    return id;
  }

  function saveAll() {
    if (!findProblem(draft)) save(draft);
  }

  // While it is added, the book changes by the entry itself.
  const isAdding = isSaving || create.isPending;
  if (ctx !== typing.ctx && !saved && !isAdding) {
    const typed = updateClassNames(def.key, typing.typed, { before: typing.ctx, after: ctx });
    fill({ typed, into: opened, ctx });
  }

  // A class is spelled as the company has it, but not under the hands of whoever types it.
  const [[last, text] = ["", ""]] = Object.entries(typing.typed).slice(-1);
  const shown = text && norm(text) === norm(draft[last]) ? { ...draft, [last]: text } : draft;

  const slots = def.docs.filter((slot) => visible(slot, draft, ctx));
  return (
    <>
      <EditDialog
        title={saved ? describe(def.key, draft, ctx) || title : "New entry"}
        subtitle={saved ? `${canWrite ? "Edit" : "View"} entry · ${title}` : title}
        width={760}
        form={form}
        onClose={onClose}
        onSave={canWrite ? saveAll : undefined}
        isSaving={isAdding}
        saveLabel={saved ? "Save changes" : "Add entry"}
        footerStart={
          saved &&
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
                draft={shown}
                ctx={ctx}
                onChange={change}
                error={problem?.field === field.k ? problem.message : form.fieldError(field.k)}
                autoFilled={typing.filled.auto.has(field.k)}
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
          slots={slots}
          documents={book.docsFor(saved?.id)}
          recordForDocument={recordForDocument}
          canUpload={can("secretarial", "edit") && (!!saved || can("secretarial", "create"))}
          isSaving={isSaving}
        />
        {!saved && canWrite && slots.length > 0 && (
          <p className="mt-2 text-faint text-small">
            Uploading a document adds the entry first; the form stays open so you can attach the rest.
          </p>
        )}
      </EditDialog>
      {isDeleting && saved && (
        <DeleteEntryDialog recordId={saved.id} onDeleted={onClose} onClose={() => setIsDeleting(false)} />
      )}
    </>
  );
}
