import { useState } from "react";
import type { SecretarialCompanyKind } from "@/contract/constants/secretarialCompanies";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { COMPANY_FIELDS, validateCompany } from "@/rules/secretarial/common/companyFields";
import { fieldValueFormatter } from "@/rules/secretarial/common/evaluation";
import type { EntryProblem, RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { usePermissions } from "@/ui/data/authStore";
import { useClientOptions } from "@/ui/data/clients";
import {
  readSecretarialCompany,
  useCreateSecretarialCompany,
  useDeleteSecretarialCompany,
  useLinkSecretarialCompanyClient,
  useUpdateSecretarialCompany,
} from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { ReadOnlyContext } from "@/ui/kit/fields/field";
import { Select } from "@/ui/kit/fields/Select";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { FieldInput } from "@/ui/modules/secretarial/register/FieldInput";
import { useVersionedForm, type VersionedRecord } from "@/ui/modules/secretarial/register/useVersionedForm";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { useFocusFirstError } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const REQUIRED = ["name", "cin", "kind"];
/** For the inputs of the company's fields, which don't depend on any register. */
const EMPTY_CONTEXT: RulesContext = { company: {}, all: () => [] };
const NOT_LINKED = "__none__";

const toVersionedRecord = ({
  id,
  version,
  data,
  name,
  cin,
  kind,
  incDate,
}: SecretarialCompany): VersionedRecord => ({
  id,
  version,
  values: { ...data, name, cin, kind, incDate },
});

/**
 * Converts the form's values to the server's input. `otherValues` also contains data that other screens edit, such as
 * the company's letterheads, because a company is always saved as a whole.
 */
function toCompanyInput({ name, cin, kind, incDate, ...otherValues }: VersionedRecord["values"]) {
  const isFilled = ([, value]: [string, unknown]) => value !== undefined && value !== null && value !== "";
  return {
    name: str(name),
    cin: str(cin).toUpperCase(),
    kind: kind as SecretarialCompanyKind,
    incDate: str(incDate) || null,
    data: Object.fromEntries(Object.entries(otherValues).filter(isFilled)),
  };
}

interface CompanyDialogProps {
  /** Undefined for a new company. */
  company?: SecretarialCompany;
  onSaved: (companyId: string) => void;
  onDeleted: () => void;
  onClose: () => void;
}

/** The dialog for the details of a company, and for the client that it is linked to. */
export function CompanyDialog({ company, onSaved, onDeleted, onClose }: CompanyDialogProps) {
  const { can } = usePermissions();
  const canWrite = can("secretarial", company ? "edit" : "create");
  const form = useVersionedForm({
    dialogKey: "company",
    record: company && toVersionedRecord(company),
    newRecordValues: { kind: "Private Limited" },
    findLatest: () => company && toVersionedRecord(company),
    readStored: async (id) => toVersionedRecord(await readSecretarialCompany(id)),
    formatValue: fieldValueFormatter(COMPANY_FIELDS),
  });
  const [problem, setProblem] = useState<EntryProblem>();
  useFocusFirstError(problem);
  const storedLink = company?.clientId ?? NOT_LINKED;
  const [selectedLink = storedLink, setSelectedLink] = useState<string>();
  /**
   * The linked client before the user's change. Undefined after another user has changed it too: if the user saves
   * again, their own choice replaces the other one.
   */
  const [originalLink, setOriginalLink] = useState<{ clientId: string | null }>();
  const clients = useClientOptions();
  const [isDeleting, setIsDeleting] = useState(false);

  const create = useCreateSecretarialCompany();
  const update = useUpdateSecretarialCompany();
  const linkClient = useLinkSecretarialCompanyClient();

  async function createCompany(): Promise<string> {
    const { incDate, ...fields } = toCompanyInput(form.values);
    const clientId = selectedLink === NOT_LINKED ? undefined : selectedLink;
    return (await create.mutateAsync({ ...fields, incDate: incDate ?? undefined, clientId })).id;
  }

  async function updateCompany(storedRecord: VersionedRecord): Promise<string> {
    const { id } = storedRecord;
    await form.update(storedRecord, form.values, async (mergedValues, { version }) => {
      const updated = await update.mutateAsync({ id, version, ...toCompanyInput(mergedValues) });
      // If linking the client fails, the next attempt must be based on this version.
      form.markSaved(mergedValues, { id, version: updated.version, values: mergedValues });
    });
    if (selectedLink !== storedLink) {
      const clientId = selectedLink === NOT_LINKED ? null : selectedLink;
      await linkClient.mutateAsync({ id, clientId, madeOf: originalLink }).catch((error) => {
        setOriginalLink(undefined);
        throw error;
      });
    }
    return id;
  }

  const { save, isSaving } = useSaving(
    () => (form.storedRecord ? updateCompany(form.storedRecord) : createCompany()),
    {
      successMessage: company ? "Company saved" : "Company added",
      errorTitle: "Could not save company",
      form,
      close: (id) => {
        onSaved(id);
        onClose();
      },
    },
  );
  const deletion = useSaving(useDeleteSecretarialCompany().mutateAsync, {
    successMessage: "Company deleted",
    errorTitle: "Could not delete company",
    close: () => {
      onDeleted();
      onClose();
    },
  });

  function validateAndSave() {
    const foundProblem = validateCompany(form.values);
    setProblem(foundProblem);
    if (!foundProblem) save();
  }

  return (
    <>
      <EditDialog
        title={company ? "Edit company" : "New company"}
        subtitle="Company master"
        form={{ isChanged: form.isChanged || selectedLink !== storedLink }}
        onClose={onClose}
        onSave={validateAndSave}
        canSave={canWrite}
        isSaving={isSaving}
        saveLabel={company ? "Save" : "Add company"}
        footerStart={
          company &&
          can("secretarial", "delete") && (
            <Button size="sm" variant="quietDanger" className="-ml-2.5" onClick={() => setIsDeleting(true)}>
              Delete company
            </Button>
          )
        }
      >
        <ReadOnlyContext value={!canWrite}>
          <FieldGrid>
            {COMPANY_FIELDS.map((field) => (
              <FieldInput
                key={field.k}
                field={field}
                draft={form.values}
                ctx={EMPTY_CONTEXT}
                onChange={(key, value) => form.setValues({ ...form.values, [key]: value })}
                required={REQUIRED.includes(field.k)}
                error={problem?.field === field.k ? problem.message : form.fieldError(field.k)}
              />
            ))}
            <FormField
              label="Linked client"
              error={form.fieldError("clientId")}
              hint="Optional — link this company to a client in the Clients roster. You can link or unlink it later."
              className="col-span-2"
            >
              <Select
                isSearchable
                options={[
                  { value: NOT_LINKED, label: "— Not linked —" },
                  // The linked client may be deleted, or not visible to the user.
                  ...(company?.clientId && !clients.some(({ value }) => value === company.clientId)
                    ? [{ value: company.clientId, label: company.clientName ?? "" }]
                    : []),
                  ...clients,
                ]}
                value={selectedLink}
                onValueChange={(newLink) => {
                  setSelectedLink(newLink);
                  setOriginalLink({ clientId: company?.clientId ?? null });
                }}
              />
            </FormField>
          </FieldGrid>
        </ReadOnlyContext>
      </EditDialog>
      {isDeleting && company && (
        <ConfirmDialog
          tone="danger"
          title="Delete company?"
          description={`Delete ${company.name}, all its register entries and documents. This cannot be undone from the app.`}
          confirmLabel="Delete company"
          onConfirm={() => deletion.save(company.id)}
          onClose={() => setIsDeleting(false)}
        />
      )}
    </>
  );
}
