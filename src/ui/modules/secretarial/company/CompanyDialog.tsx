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
import { useVersionedForm, type Versioned } from "@/ui/modules/secretarial/register/useVersionedForm";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { useFocusFirstError } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const REQUIRED = ["name", "cin", "kind"];
/** No field of a company depends on its registers. */
const COMPANY_CTX: RulesContext = { company: {}, all: () => [] };
const NOT_LINKED = "__none__";

const versioned = ({ id, version, data, name, cin, kind, incDate }: SecretarialCompany): Versioned => ({
  id,
  version,
  values: { ...data, name, cin, kind, incDate },
});

/** What the server takes. All that other screens keep with the company goes with it. */
function payloadOf({ name, cin, kind, incDate, ...others }: Versioned["values"]) {
  const isFilled = ([, value]: [string, unknown]) => value !== undefined && value !== null && value !== "";
  return {
    name: str(name),
    cin: str(cin).toUpperCase(),
    kind: kind as SecretarialCompanyKind,
    incDate: str(incDate) || null,
    data: Object.fromEntries(Object.entries(others).filter(isFilled)),
  };
}

interface CompanyDialogProps {
  /** None for a new one. */
  company?: SecretarialCompany;
  onSaved: (companyId: string) => void;
  onDeleted: () => void;
  onClose: () => void;
}

/** A company whose registers the firm keeps: what it is, and which client. */
export function CompanyDialog({ company, onSaved, onDeleted, onClose }: CompanyDialogProps) {
  const { can } = usePermissions();
  const canWrite = can("secretarial", company ? "edit" : "create");
  const form = useVersionedForm({
    place: "company",
    record: company && versioned(company),
    start: { kind: "Private Limited" },
    newest: () => company && versioned(company),
    read: async (id) => versioned(await readSecretarialCompany(id)),
    inWords: fieldValueFormatter(COMPANY_FIELDS),
  });
  const [problem, setProblem] = useState<EntryProblem>();
  useFocusFirstError(problem);
  const linked = company?.clientId ?? NOT_LINKED;
  const [link = linked, setLink] = useState<string>();
  /** The link that the user has replaced. Undefined once the server has told of a colleague's. */
  const [linkRead, setLinkRead] = useState<{ clientId: string | null }>();
  const clients = useClientOptions();
  const [isDeleting, setIsDeleting] = useState(false);

  const create = useCreateSecretarialCompany();
  const update = useUpdateSecretarialCompany();
  const linkClient = useLinkSecretarialCompanyClient();

  async function add(): Promise<string> {
    const { incDate, ...fields } = payloadOf(form.values);
    const clientId = link === NOT_LINKED ? undefined : link;
    return (await create.mutateAsync({ ...fields, incDate: incDate ?? undefined, clientId })).id;
  }

  async function change(old: Versioned): Promise<string> {
    const { id } = old;
    await form.update(old, form.values, async (sent, { version }) => {
      const changed = await update.mutateAsync({ id, version, ...payloadOf(sent) });
      // When the link fails, the next try begins here.
      form.saved(sent, { id, version: changed.version, values: sent });
    });
    if (link !== linked) {
      const clientId = link === NOT_LINKED ? null : link;
      await linkClient.mutateAsync({ id, clientId, madeOf: linkRead }).catch((error) => {
        setLinkRead(undefined);
        throw error;
      });
    }
    return id;
  }

  const { save, isSaving } = useSaving(() => (form.filledBy ? change(form.filledBy) : add()), {
    successMessage: company ? "Company saved" : "Company added",
    errorTitle: "Could not save company",
    form,
    close: (id) => {
      onSaved(id);
      onClose();
    },
  });
  const deleting = useSaving(useDeleteSecretarialCompany().mutateAsync, {
    successMessage: "Company deleted",
    errorTitle: "Could not delete company",
    close: () => {
      onDeleted();
      onClose();
    },
  });

  function check() {
    const found = validateCompany(form.values);
    setProblem(found);
    if (!found) save();
  }

  return (
    <>
      <EditDialog
        title={company ? "Edit company" : "New company"}
        subtitle="Company master"
        form={{ isChanged: form.isChanged || link !== linked }}
        onClose={onClose}
        onSave={check}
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
                ctx={COMPANY_CTX}
                onChange={(key, value) => form.change({ ...form.values, [key]: value })}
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
                  // One that was deleted, or that the user doesn't see.
                  ...(company?.clientId && !clients.some(({ value }) => value === company.clientId)
                    ? [{ value: company.clientId, label: company.clientName ?? "" }]
                    : []),
                  ...clients,
                ]}
                value={link}
                onValueChange={(chosen) => {
                  setLink(chosen);
                  setLinkRead({ clientId: company?.clientId ?? null });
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
          onConfirm={() => deleting.save(company.id)}
          onClose={() => setIsDeleting(false)}
        />
      )}
    </>
  );
}
