import { type ClientRecord, useClientDetail, useCreateClient, useUpdateClient } from "@/ui/data/clients";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useBack } from "@/ui/navigation/useBack";
import { FormSection } from "@/ui/records/FormSection";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { PicklistField } from "@/ui/records/PicklistField";
import { TextField } from "@/ui/records/RecordFields";
import { SaveFooter } from "@/ui/records/SaveFooter";
import { usePageForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { BusinessEntityField, CurrencyField } from "./businessFields";
import { clientFormFields, clientInputFields, gstFieldsFromForm, REQUIRED_FIELD_LABELS } from "./clientForm";
import { GstAndAddressSection } from "./GstAndAddressSection";

/** Adds a client, or edits the client with this id. */
export function ClientAddView({ clientId }: { clientId?: string }) {
  const query = useClientDetail(clientId);
  if (!clientId) return <ClientForm />;
  return (
    <LoadedRecord query={query} noun="client">
      {(client) => <ClientForm client={client} />}
    </LoadedRecord>
  );
}

function ClientForm({ client }: { client?: ClientRecord }) {
  const isNew = !client;
  const create = useCreateClient();
  const update = useUpdateClient();
  const { goBack, label } = useBack();
  const form = usePageForm(clientFormFields, client);

  const { save, isSaving } = useSaving(
    () =>
      client
        ? form.update(({ madeOf, ...changes }, { before: { gstin }, values }) =>
            update.mutateAsync({
              id: client.id,
              ...changes,
              ...gstFieldsFromForm(values, gstin),
              madeOf: { gstin, ...madeOf },
            }),
          )
        : create.mutateAsync({ ...form.filledValues(clientInputFields), ...gstFieldsFromForm(form.values) }),
    {
      successMessage: ({ businessName, clientCode }) =>
        client
          ? { title: "Client updated", body: `${businessName} was updated.` }
          : { title: "Client saved", body: `${businessName} was added as ${clientCode}.` },
      errorTitle: "Could not save client",
      form,
      close: goBack,
    },
  );

  return (
    <>
      <DetailHeader title={isNew ? "Add Client" : "Edit Client"} onBack={goBackFromForm} backLabel={label} />
      <ScreenBody>
        <FormSection title="Business">
          <BusinessEntityField
            form={form}
            name="businessEntity"
            label="Business Entity"
            required
            disabled={!isNew}
          />
          <TextField
            form={form}
            name="businessName"
            label="Business Name"
            required
            placeholder="e.g. Chitrakoot Agro Foods LLP"
          />
          <TextField form={form} name="legalName" label="Legal Name" required />
          <TextField
            form={form}
            name="clientCode"
            label="Client ID"
            mono
            placeholder="Client ID"
            hint={isNew ? "Leave blank to number it automatically" : undefined}
            disabled={!isNew}
          />
          <TextField form={form} name="contactName" label="Contact Name" />
          <TextField form={form} name="email" label="Email" type="email" />
          <TextField form={form} name="mobile" label="Mobile No" mono />
          <TextField form={form} name="referredBy" label="Referred By" />
          <PicklistField
            form={form}
            name="source"
            label="Source"
            placeholder="Select source"
            list="client_sources"
            noun="source"
          />
          <CurrencyField form={form} name="currency" label="Currency" required />
          <TextField form={form} name="pan" label="Business PAN" mono />
          <TextField form={form} name="registrationNo" label="CIN / LLPIN" mono />
          <TextField form={form} name="tan" label="TAN" mono capitals />
        </FormSection>
        <GstAndAddressSection form={form} isNew={isNew} />
      </ScreenBody>
      <SaveFooter
        onSave={() => form.hasMissingFields(REQUIRED_FIELD_LABELS) || save()}
        isSaving={isSaving}
        onCancel={goBack}
      />
    </>
  );
}
