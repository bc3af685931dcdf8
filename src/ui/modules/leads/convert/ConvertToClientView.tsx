import { UserPlus } from "lucide-react";
import type { Lead } from "@/contract/leads";
import { leadName, useConvertLeadToClient, useLead } from "@/ui/data/leads";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { IconTile } from "@/ui/kit/IconTile";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { BusinessEntityField, CurrencyField } from "@/ui/modules/clients/form/businessFields";
import {
  commonClientFields,
  gstFieldsFromForm,
  gstinVerificationField,
  REQUIRED_FIELD_LABELS,
} from "@/ui/modules/clients/form/clientForm";
import { GstAndAddressSection } from "@/ui/modules/clients/form/GstAndAddressSection";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useBack } from "@/ui/navigation/useBack";
import { FormSection } from "@/ui/records/FormSection";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { PicklistField } from "@/ui/records/PicklistField";
import { TextField } from "@/ui/records/RecordFields";
import { SaveFooter } from "@/ui/records/SaveFooter";
import { usePageForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const formFields = { ...commonClientFields, ...gstinVerificationField };

const LINK_CLASSES = "max-w-full truncate text-brand text-small hover:underline";

/** The page to convert a lead to a client. The user can correct the new client's details first. */
export const ConvertToClientView = ({ leadId }: { leadId: string }) => (
  <LoadedRecord query={useLead(leadId)} noun="lead">
    {(lead) => <ConversionForm lead={lead} />}
  </LoadedRecord>
);

function ConversionForm({ lead }: { lead: Lead }) {
  const convertLead = useConvertLeadToClient();
  const { goBack, isTabActive } = useBack();
  const { openView } = useShellStore.getState();
  const name = leadName(lead);
  const form = usePageForm(formFields, undefined, { ...lead, businessName: name, legalName: name });
  const { values } = form;

  const { save, isSaving } = useSaving(
    () =>
      convertLead.mutateAsync({
        id: lead.id,
        ...form.filledValues(commonClientFields),
        ...gstFieldsFromForm(values),
      }),
    {
      successMessage: {
        title: "Lead converted to client",
        body: `${values.businessName.trim()} was added to your client list.`,
      },
      errorTitle: "Could not convert lead",
      form,
      close: ({ convertedClientId: clientId }) => {
        const wasTabActive = isTabActive();
        goBack();
        if (clientId && wasTabActive) openView({ kind: "clientDetail", clientId });
      },
    },
  );

  return (
    <>
      <DetailHeader
        title="Convert to Client"
        subtitle="Check the details below — they become the new client's master record."
        leading={<IconTile icon={UserPlus} hue="purple" size={56} />}
        chips={
          <>
            <button type="button" className={LINK_CLASSES} onClick={() => openView({ kind: "leads" })}>
              Leads
            </button>
            <span aria-hidden className="text-faint text-small">
              ›
            </span>
            <button type="button" className={LINK_CLASSES} onClick={() => goBackFromForm()}>
              {name}
            </button>
          </>
        }
        onBack={goBackFromForm}
        backLabel={name}
      />
      <ScreenBody>
        <FormSection title="Business Info">
          <BusinessEntityField form={form} name="businessEntity" label="Business Entity" required />
          <TextField form={form} name="businessName" label="Business Name" required />
          <TextField form={form} name="legalName" label="Legal Name" required />
          <TextField
            form={form}
            name="clientCode"
            label="Client ID"
            mono
            placeholder="Client ID"
            hint="Leave blank to number it automatically"
          />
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
          <TextField form={form} name="pan" label="Business PAN" mono capitals />
          <TextField form={form} name="registrationNo" label="Registration No" mono />
        </FormSection>
        <GstAndAddressSection form={form} isNew />
      </ScreenBody>
      <SaveFooter
        onSave={() => form.hasMissingFields(REQUIRED_FIELD_LABELS) || save()}
        isSaving={isSaving}
        onCancel={goBack}
      />
    </>
  );
}
