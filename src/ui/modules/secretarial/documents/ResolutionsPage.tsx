import { useId, useMemo, useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { GST_RESOLUTION } from "@/rules/secretarial/documents/gstResolution";
import { templateToDraft } from "@/rules/secretarial/documents/templates";
import { usePermissions } from "@/ui/data/authStore";
import { useSecretarialTemplates } from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { FieldContext } from "@/ui/kit/fields/field";
import { Select } from "@/ui/kit/fields/Select";
import { withCurrent } from "@/ui/kit/fields/selectOptions";
import { RegisterHeader } from "@/ui/modules/secretarial/register/RegisterHeader";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { DraftForm } from "./DraftForm";
import { TemplateDialog } from "./TemplateDialog";
import { useDraftState } from "./useDraftState";

interface ResolutionsPageProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** Drafts a resolution of a company: the built-in one, or one of the firm's own. */
export function ResolutionsPage({ company, book }: ResolutionsPageProps) {
  const { can } = usePermissions();
  const { data: templates } = useSecretarialTemplates();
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
  const selectId = useId();
  const dialog = {
    onSaved: (saved: NonNullable<typeof template>) =>
      keep(saved.id === template?.id ? { ...draft, template: saved } : { template: saved }),
    onDeleted: () => keep({}),
    onClose: () => setEditedId(undefined),
  };

  return (
    <>
      <RegisterHeader
        title="Resolutions"
        actions={
          <>
            <div className="flex min-w-0 items-center gap-2">
              <label htmlFor={selectId} className="font-medium text-secondary text-small">
                Resolution
              </label>
              <div className="w-120 min-w-0 max-[1279px]:w-75 *:h-7.5! *:font-semibold">
                <FieldContext value={{ id: selectId }}>
                  <Select
                    options={withCurrent(offered, def.k, def.title)}
                    value={def.k}
                    onValueChange={choose}
                  />
                </FieldContext>
              </div>
            </div>
            {listed && (can("secretarial", "edit") || can("secretarial", "delete")) && (
              <Button onClick={() => setEditedId(listed.id)}>Edit template</Button>
            )}
            {can("secretarial", "create") && <Button onClick={() => setEditedId(null)}>Add template</Button>}
          </>
        }
      >
        {company.name}
      </RegisterHeader>
      <DraftForm
        key={def.k}
        company={company}
        book={book}
        def={def}
        values={draft.values}
        onChange={(values) => keep({ template, values })}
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
