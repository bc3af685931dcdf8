import { useState } from "react";
import {
  AUTO_PLACEHOLDERS,
  type AutoPlaceholder,
  type TemplateKind,
  templateKinds,
} from "@/contract/constants/secretarialTemplates";
import {
  createSecretarialTemplateInputSchema,
  type SecretarialTemplate,
  type TemplateField,
} from "@/contract/secretarialTemplates";
import type { EntryProblem } from "@/rules/secretarial/common/model";
import { customPlaceholders } from "@/rules/secretarial/documents/templates";
import { usePermissions } from "@/ui/data/authStore";
import {
  readSecretarialTemplate,
  useCreateSecretarialTemplate,
  useDeleteSecretarialTemplate,
  useUpdateSecretarialTemplate,
} from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { useVersionedForm, type VersionedRecord } from "@/ui/modules/secretarial/register/useVersionedForm";
import { EditDialog } from "@/ui/records/EditDialog";
import { useFocusFirstError } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { TemplateFieldEditor } from "./TemplateFieldEditor";

const AUTO_LABELS: Record<AutoPlaceholder, string> = {
  company_name: "Company name (as on the meeting date)",
  cin: "CIN",
  registered_office: "Registered office (as on the meeting date)",
  meeting_date: "Date of the meeting / resolution",
  meeting_day: "Day of the meeting",
  meeting_time: "Time of the meeting",
  venue: "Venue of the meeting",
  signatory_name: "Name of the person signing",
  signatory_designation: "Designation of the person signing",
  signatory_din: "DIN / membership no. of the person signing",
  signatory_address: "Address of the person signing",
};

const EXAMPLE = `RESOLVED THAT the Company do open a current account with {{bank_name}}, {{branch}} branch, and that the persons named below be authorised to operate it:
- {{signatory_name}}, {{signatory_designation}} (DIN {{signatory_din}})

RESOLVED FURTHER THAT a certified true copy of this resolution be furnished to the bank.`;

/**
 * The form's value with the field for a placeholder. It's kept when the user removes the placeholder from the text, and
 * used again if they add it again.
 */
type FieldKey = `field ${string}`;
type Values = Pick<SecretarialTemplate, "title" | "kind" | "subject" | "body"> & {
  readonly [key: FieldKey]: TemplateField;
};
const fieldKey = (name: string): FieldKey => `field ${name}`;

const toVersionedRecord = ({
  id,
  version,
  title,
  kind,
  subject,
  body,
  fields,
}: SecretarialTemplate): VersionedRecord => ({
  id,
  version,
  values: {
    title,
    kind,
    subject,
    body,
    ...Object.fromEntries(fields.map((field) => [fieldKey(field.k), field])),
  },
});
const BLANK: Values = { title: "", kind: "Board resolution", subject: "", body: "" };

/** Returns the label of a new placeholder's field: "Bank name" for "bank_name". */
function defaultLabel(name: string): string {
  const words = name.replaceAll("_", " ");
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** Lists the fields that users fill in when they write a resolution from the template. */
const listFields = (values: Values): TemplateField[] =>
  customPlaceholders(values.subject, values.body).map(
    (name) => values[fieldKey(name)] ?? { k: name, l: defaultLabel(name), t: "text" },
  );

class InvalidTemplateError extends Error {
  constructor(readonly problem: EntryProblem) {
    super(problem.message);
  }
}

/** Returns the server's input for a template. Throws an error if the template is invalid. */
function checkTemplate(values: Values) {
  const { title, kind, subject, body } = values;
  const fields = listFields(values);
  const { data, error } = createSecretarialTemplateInputSchema.safeParse({
    title,
    kind,
    subject,
    body,
    fields,
  });
  if (error) {
    const [{ path, message }] = error.issues;
    throw new InvalidTemplateError({ field: path.join("."), message: message || "Check the template." });
  }
  const fieldWithoutOptions = data.fields.find(({ t, o }) => t === "select" && !o?.length);
  if (fieldWithoutOptions)
    throw new InvalidTemplateError({
      field: "",
      message: `Enter the options for "${fieldWithoutOptions.l}".`,
    });
  return data;
}

interface TemplateDialogProps {
  /** Undefined for a new template. */
  template?: SecretarialTemplate;
  onSaved: (template: SecretarialTemplate) => void;
  onDeleted: () => void;
  onClose: () => void;
}

/** The dialog for a template, from which the firm can write resolutions for all its companies. */
export function TemplateDialog({ template, onSaved, onDeleted, onClose }: TemplateDialogProps) {
  const { can } = usePermissions();
  const canWrite = can("secretarial", template ? "edit" : "create");
  const form = useVersionedForm({
    dialogKey: "template",
    record: template && toVersionedRecord(template),
    newRecordValues: BLANK,
    findLatest: () => template && toVersionedRecord(template),
    readStored: async (id) => toVersionedRecord(await readSecretarialTemplate(id)),
  });
  const values = form.values as Values;
  const { title, kind, subject, body } = values;
  const changeValues = (changes: Partial<Values>) => form.setValues({ ...values, ...changes });

  const fields = listFields(values);
  const [problem, setProblem] = useState<EntryProblem>();
  useFocusFirstError(problem);
  const getFieldError = (field: keyof typeof BLANK) =>
    problem?.field === field ? problem.message : form.fieldError(field);
  const isShownAtField = problem && problem.field in BLANK;

  const create = useCreateSecretarialTemplate();
  const update = useUpdateSecretarialTemplate();
  const { save, isSaving } = useSaving(
    async () => {
      setProblem(undefined);
      try {
        const { storedRecord } = form;
        if (!storedRecord) return await create.mutateAsync(checkTemplate(values));
        return await form.update(storedRecord, values, (mergedValues, { id, version }) =>
          update.mutateAsync({ ...checkTemplate(mergedValues as Values), id, version }),
        );
      } catch (error) {
        form.showFieldErrors(error);
        const message = (error instanceof Error && error.message) || "Could not save the template.";
        setProblem(error instanceof InvalidTemplateError ? error.problem : { field: "", message });
        return undefined;
      }
    },
    {
      successMessage: (saved) => saved !== undefined && (template ? "Template saved" : "Template added"),
      errorTitle: "Could not save the template.",
      close: (saved) => {
        if (!saved) return;
        onSaved(saved);
        onClose();
      },
    },
  );

  const [isDeleting, setIsDeleting] = useState(false);
  const remove = useDeleteSecretarialTemplate();
  const deletion = useSaving(remove.mutateAsync, {
    successMessage: "Template deleted",
    errorTitle: "Could not delete template",
    close: () => {
      onDeleted();
      onClose();
    },
  });

  return (
    <>
      <EditDialog
        title={template ? "Edit template" : "Add template"}
        subtitle="Resolution template — available for every company"
        width={860}
        hasPanes
        form={form}
        onClose={onClose}
        onSave={canWrite ? () => save() : undefined}
        isSaving={isSaving}
        saveLabel={template ? "Save template" : "Add template"}
        footerError={isShownAtField ? undefined : problem?.message}
        footerStart={
          template &&
          can("secretarial", "delete") && (
            <Button size="sm" variant="danger" onClick={() => setIsDeleting(true)}>
              Delete template
            </Button>
          )
        }
      >
        <div className="flex min-w-0 flex-2 flex-col gap-3 overflow-y-auto px-6 py-4">
          <FormField label="Title" required error={getFieldError("title")}>
            <Input
              value={title}
              placeholder="Board resolution: Opening of bank account"
              onChange={({ target }) => changeValues({ title: target.value })}
            />
          </FormField>
          <FormField
            label="Type of resolution"
            error={getFieldError("kind")}
            hint="Sets the certified-true-copy heading and the meeting details asked for."
          >
            <Select
              options={optionsFromNames(templateKinds)}
              value={kind}
              onValueChange={(next) => changeValues({ kind: next as TemplateKind })}
            />
          </FormField>
          <FormField
            label="Subject"
            hint="Shown underlined below the heading. Placeholders can be used."
            error={getFieldError("subject")}
          >
            <Input
              value={subject}
              placeholder="Opening of a current account with {{bank_name}}"
              onChange={({ target }) => changeValues({ subject: target.value })}
            />
          </FormField>
          <FormField
            label="Resolution text"
            required
            error={getFieldError("body")}
            hint="Separate paragraphs with a blank line. Start a line with “- ” for a bullet. **text** is bold; a paragraph starting RESOLVED THAT / RESOLVED FURTHER THAT is bolded automatically."
            className="flex-1"
          >
            <Textarea
              rows={14}
              value={body}
              placeholder={EXAMPLE}
              className="flex-1 font-mono text-small leading-4.5"
              onChange={({ target }) => changeValues({ body: target.value })}
            />
          </FormField>
        </div>
        <aside className="min-w-0 flex-1 overflow-y-auto border-faint border-l bg-tint px-4 py-3 text-small text-subtle">
          <h3 className="mb-2 font-semibold text-base text-primary">Filled in automatically</h3>
          <ul className="grid gap-1">
            {AUTO_PLACEHOLDERS.map((name) => (
              <li key={name}>
                <button
                  type="button"
                  title="Add to the end of the text"
                  disabled={!canWrite}
                  onClick={() => changeValues({ body: `${body}{{${name}}}` })}
                  className="font-medium font-mono text-[11.5px] text-brand tracking-[-0.02em] enabled:hover:underline disabled:text-subtle"
                >
                  {`{{${name}}}`}
                </button>
                {` — ${AUTO_LABELS[name]}`}
              </li>
            ))}
          </ul>
          <h3 className="mt-4 mb-2 font-semibold text-base text-primary">Your fields</h3>
          {fields.length === 0 && (
            <p>
              Any other <span className="font-mono">{"{{placeholder}}"}</span> you write (e.g.{" "}
              <span className="font-mono">{"{{bank_name}}"}</span>) appears here to be labelled. It is asked
              for when the resolution is drafted.
            </p>
          )}
          {fields.map((field) => (
            <TemplateFieldEditor
              key={field.k}
              field={field}
              onChange={(next) => changeValues({ [fieldKey(field.k)]: next })}
            />
          ))}
        </aside>
      </EditDialog>
      {isDeleting && template && (
        <ConfirmDialog
          tone="danger"
          title="Delete template?"
          description={`Delete "${template.title}" for every company. Resolutions already downloaded are not affected.`}
          confirmLabel="Delete template"
          onConfirm={() => deletion.save(template.id)}
          onClose={() => setIsDeleting(false)}
        />
      )}
    </>
  );
}
