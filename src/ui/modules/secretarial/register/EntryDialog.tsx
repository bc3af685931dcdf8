import { Fragment, useMemo, useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SecretarialRecord } from "@/contract/secretarialRecords";
import {
  checksFor,
  duesFor,
  pruneHidden,
  runAutofill,
  validateEntry,
  visible,
  visibleFields,
  withNumbersRenewed,
  wordsFor,
} from "@/rules/secretarial/book/evaluation";
import type { EntryProblem, RegisterDef, RegisterEntry } from "@/rules/secretarial/book/model";
import { describe } from "@/rules/secretarial/catalogue";
import { withClassesRenamed } from "@/rules/secretarial/registers/classes";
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
import { useFocusOnRefusal } from "@/ui/records/useRecordForm";
import { isHalfTyped, useSaving } from "@/ui/records/useSaving";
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

interface EntryFormProps extends Omit<EntryDialogProps, "recordId"> {
  record?: SecretarialRecord;
}

function EntryForm({ company, def, title, book, record, onClose }: EntryFormProps) {
  const { ctx } = book;
  const { can } = usePermissions();
  const [begun, setBegun] = useState(() =>
    runAutofill(def, {}, "*", { ctx, isNew: true, auto: new Set(), typed: false }),
  );
  const place = `${company.id} ${def.key}`;
  const form = useVersionedForm({
    place,
    record: record && versioned(record),
    start: begun.draft,
    newest: (id) => {
      const known = book.recordById(id);
      return known && versioned(known);
    },
    read: async (id) => versioned(await readSecretarialRecord(company.id, id)),
    inWords: wordsFor(def.fields),
  });
  const draft: RegisterEntry = form.values;
  const [auto, setAuto] = useDialogState<ReadonlySet<string>>(
    `${place} ${record?.id} auto`,
    record ? new Set() : begun.auto,
  );
  const [problem, setProblem] = useState<EntryProblem>();
  useFocusOnRefusal(problem);
  const [isDeleting, setIsDeleting] = useState(false);

  const saved = form.filledBy;
  const mayWrite = can("secretarial", saved ? "edit" : "create");
  const checks = useMemo(() => checksFor(def, draft, ctx), [def, draft, ctx]);
  const today = useToday();
  const dues = useMemo(() => duesFor(def, draft, ctx, today), [def, draft, ctx, today]);

  /** The name that is being typed. */
  const [named, setNamed] = useDialogState<string | undefined>(`${place} ${record?.id} named`, undefined);

  function fill(values: RegisterEntry, changed: string): RegisterEntry {
    const filled = runAutofill(def, values, changed, { ctx, isNew: !saved, auto, typed: true });
    form.change(filled.draft);
    setAuto(filled.auto);
    setNamed(undefined);
    return filled.draft;
  }

  function change(key: string, value: string) {
    const values = { ...draft, [key]: value };
    if (!def.fields.some(({ k, names }) => k === key && names)) {
      fill(values, key);
      return;
    }
    form.change(values);
    setNamed(key);
  }

  /** The draft with what follows from a name, also when the user is still in its field. */
  const lookedUp = () => (named ? fill(draft, named) : draft);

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
      done: (issues) => ({
        title: saved ? "Saved" : "Entry added",
        ...(issues > 0 && {
          body: `Saved with ${issues} issue${issues > 1 ? "s" : ""} flagged.`,
          tone: "warning",
        }),
      }),
      failed: "Could not save entry",
      form,
      close: onClose,
    },
  );

  /** The entry that a document is attached to: a new one is saved first. */
  async function recordForDocument(): Promise<string | undefined> {
    if (saved) return saved.id;
    if (isHalfTyped()) return undefined;
    const values = lookedUp();
    const found = findProblem(values);
    const { push } = useToastStore.getState();
    if (found) {
      push({ title: "Complete the entry first", body: found.message, tone: "warning" });
      return undefined;
    }
    const added = await add(pruneHidden(def, values, ctx));
    form.saved(values, { id: added.id, version: added.version, values: { ...values, id: added.id } });
    push({ title: "Entry added", body: "Now attach the document.", tone: "success" });
    return added.id;
  }

  function saveAll() {
    const values = lookedUp();
    if (!findProblem(values)) save(values);
  }

  // While it is added, the book changes by the entry itself.
  const isAdding = isSaving || create.isPending;
  const [numberedBy, setNumberedBy] = useDialogState(`${place} ${record?.id} book`, ctx);
  if (ctx !== numberedBy && !saved && !isAdding) {
    const renewed = (values: RegisterEntry, auto: ReadonlySet<string>) =>
      withNumbersRenewed(def, withClassesRenamed(def.key, values, { before: numberedBy, now: ctx }), {
        ctx,
        auto,
      });
    setNumberedBy(ctx);
    setBegun({ ...begun, draft: renewed(begun.draft, begun.auto) });
    form.change(renewed(draft, auto));
  }

  const slots = def.docs.filter((slot) => visible(slot, draft, ctx));
  return (
    <>
      <EditDialog
        title={saved ? describe(def.key, draft, ctx) || title : "New entry"}
        subtitle={saved ? `${mayWrite ? "Edit" : "View"} entry · ${title}` : title}
        width={760}
        form={form}
        onClose={onClose}
        onSave={mayWrite ? saveAll : undefined}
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
                draft={draft}
                ctx={ctx}
                onChange={change}
                onLeave={lookedUp}
                error={problem?.field === field.k ? problem.message : form.refusalOf(field.k)}
                autoFilled={auto.has(field.k)}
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
          mayUpload={can("secretarial", "edit") && (!!saved || can("secretarial", "create"))}
          isSaving={isSaving}
        />
        {!saved && mayWrite && slots.length > 0 && (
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
