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

/** The page to write a resolution from a template: the built-in one, or one of the firm's own. */
export function ResolutionsPage({ company, book }: ResolutionsPageProps) {
  const { can } = usePermissions();
  const query = useSecretarialTemplates();
  const { data: templates } = query;
  const [draft, setDraft] = useDraftState("resolution", company);
  /** The id of the template in the open dialog. Null for a new one. */
  const [editedId, setEditedId] = useState<string | null>();

  const listedTemplate = templates?.find(({ id }) => id === draft.template?.id);
  // If another user deletes the template, the user can still finish a draft that they have started.
  const keepsTemplate = !templates || draft.values;
  const template = listedTemplate ?? (keepsTemplate ? draft.template : undefined);
  const def = useMemo(() => (template ? templateToDraft(template) : GST_RESOLUTION), [template]);

  const options = [
    { value: GST_RESOLUTION.k, label: `${GST_RESOLUTION.title} · built-in` },
    ...(templates ?? []).map(({ id, title }) => ({ value: `tpl:${id}`, label: title })),
  ];
  const selectTemplate = (key: string) =>
    setDraft({ template: templates?.find(({ id }) => `tpl:${id}` === key) });
  const dialogProps = {
    onSaved: (saved: NonNullable<typeof template>) => {
      if (saved.id === template?.id) setDraft({ ...draft, template: saved });
      // A draft that the user has started with another template stays open.
      else if (!draft.values) setDraft({ template: saved });
    },
    onDeleted: () => setDraft({}),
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
              options={withCurrent(options, def.k, def.title)}
              value={def.k}
              onValueChange={selectTemplate}
            />
            {listedTemplate && (can("secretarial", "edit") || can("secretarial", "delete")) && (
              <Button onClick={() => setEditedId(listedTemplate.id)}>Edit template</Button>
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
        onChange={(next) => setDraft({ template, ...next })}
      />
      {editedId === null && <TemplateDialog {...dialogProps} />}
      {editedId && (
        <OpenRecord record={templates?.find(({ id }) => id === editedId)} noun="template">
          {(edited) => <TemplateDialog template={edited} {...dialogProps} />}
        </OpenRecord>
      )}
    </>
  );
}
