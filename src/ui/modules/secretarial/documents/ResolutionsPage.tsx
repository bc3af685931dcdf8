import { useMemo, useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { GST_RESOLUTION } from "@/rules/secretarial/documents/gstResolution";
import { templateToDraft } from "@/rules/secretarial/documents/templates";
import { usePermissions } from "@/ui/data/authStore";
import { useSecretarialTemplates } from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { withCurrent } from "@/ui/kit/fields/selectOptions";
import { RegisterHeader } from "@/ui/modules/secretarial/register/RegisterHeader";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { describe } from "@/ui/records/describe";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { DraftForm } from "./DraftForm";
import { LabelledSelect } from "./LabelledSelect";
import { TemplateDialog } from "./TemplateDialog";
import { useDraftState } from "./useDraftState";

interface ResolutionsPageProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** Drafts a resolution of a company: the built-in one, or one of the firm's own. */
export function ResolutionsPage({ company, book }: ResolutionsPageProps) {
  const { can } = usePermissions();
  const query = useSecretarialTemplates();
  const { data: templates } = query;
  const [draft, keep] = useDraftState("resolution", company);
  /** Null for a new one. */
  const [editedId, setEditedId] = useState<string | null>();

  const listed = templates?.find(({ id }) => id === draft.template?.id);
  // A draft that somebody has begun goes on when a colleague deletes its template.
  const isKept = !templates || draft.values;
  const template = listed ?? (isKept ? draft.template : undefined);
  const def = useMemo(() => (template ? templateToDraft(template) : GST_RESOLUTION), [template]);

  const offered = [
    { value: GST_RESOLUTION.k, label: `${GST_RESOLUTION.title} · built-in` },
    ...(templates ?? []).map(({ id, title }) => ({ value: `tpl:${id}`, label: title })),
  ];
  const choose = (key: string) => keep({ template: templates?.find(({ id }) => `tpl:${id}` === key) });
  const dialog = {
    onSaved: (saved: NonNullable<typeof template>) => {
      if (saved.id === template?.id) keep({ ...draft, template: saved });
      // Whoever is drafting another one goes on with it.
      else if (!draft.values) keep({ template: saved });
    },
    onDeleted: () => keep({}),
    onClose: () => setEditedId(undefined),
  };

  return (
    <>
      <RegisterHeader
        title="Resolutions"
        actions={
          <>
            <LabelledSelect
              label="Resolution"
              className="w-120 min-w-0 max-[1279px]:w-75"
              options={withCurrent(offered, def.k, def.title)}
              value={def.k}
              onValueChange={choose}
            />
            {listed && (can("secretarial", "edit") || can("secretarial", "delete")) && (
              <Button onClick={() => setEditedId(listed.id)}>Edit template</Button>
            )}
            {can("secretarial", "create") && <Button onClick={() => setEditedId(null)}>Add template</Button>}
          </>
        }
      >
        {company.name}
      </RegisterHeader>
      {query.error && !templates && (
        <p role="alert" className="flex shrink-0 items-center gap-3 text-danger">
          The firm's own resolutions couldn't be loaded. {describe(query.error)}
          <Button size="sm" disabled={query.isFetching} onClick={() => query.refetch()}>
            Try again
          </Button>
        </p>
      )}
      <DraftForm
        key={def.k}
        company={company}
        book={book}
        def={def}
        draft={draft}
        onChange={(next) => keep({ template, ...next })}
      />
      {editedId === null && <TemplateDialog {...dialog} />}
      {editedId && (
        <OpenRecord record={templates?.find(({ id }) => id === editedId)} noun="template">
          {(edited) => <TemplateDialog template={edited} {...dialog} />}
        </OpenRecord>
      )}
    </>
  );
}
