import { Check } from "lucide-react";
import { COUNTRIES, CURRENCIES } from "@/contract/choices/clients";
import { type ClientRecord, useClientDetail, useCreateClient, useUpdateClient } from "@/ui/data/clients";
import { useMasterDataAdd, usePicklist } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { Icon } from "@/ui/kit/Icon";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { namedOptions, withCurrent } from "@/ui/kit/selectOptions";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";
import { useBack } from "@/ui/navigation/useBack";
import { QueryState } from "@/ui/records/QueryState";
import { SelectField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { changesIn, filledFrom, formOf, missingField, newClientFrom } from "./clientForm";
import { GstinField } from "./GstinField";
import { StateField } from "./StateField";

const SECTION =
  "grid max-w-280 shrink-0 grid-cols-2 items-start gap-x-6 gap-y-3 rounded-card border border-faint bg-card p-5 shadow-card";

/** Brings the field with this label into sight, ready to be filled. */
const focusField = (label: string) =>
  [...document.querySelectorAll("label")]
    .find(({ textContent }) => textContent.startsWith(label))
    ?.control?.focus();

/** Adds a client or, with an id, edits that one. */
export function ClientAddView({ clientId }: { clientId?: string }) {
  const query = useClientDetail(clientId);
  if (!clientId) return <ClientForm />;
  if (query.data) return <ClientForm client={query.data} />;
  return (
    <QueryState query={query} what="client">
      <p className="p-5 text-subtle">Client not found.</p>
    </QueryState>
  );
}

function ClientForm({ client }: { client?: ClientRecord }) {
  const isNew = !client;
  const create = useCreateClient();
  const update = useUpdateClient();
  const { goBack, label } = useBack();
  const form = useRecordForm(formOf(client), create.error ?? update.error);
  const { before, values, set } = form;
  const isSaving = create.isPending || update.isPending;

  const entities = usePicklist("business_entities", values.businessEntity);
  const sources = usePicklist("client_sources", values.source);
  const addEntity = useMasterDataAdd("business_entities", "business entity");
  const addSource = useMasterDataAdd("client_sources", "source");

  async function save() {
    const { push } = useToastStore.getState();
    const missing = missingField(values);
    if (missing) {
      focusField(missing);
      push({ title: `${missing} is required`, tone: "danger" });
      return;
    }
    try {
      if (client) {
        const { businessName } = await update.mutateAsync({ id: client.id, ...changesIn(before, values) });
        push({ title: "Client updated", body: `${businessName} was updated.`, tone: "success" });
      } else {
        const { businessName, clientCode } = await create.mutateAsync(newClientFrom(values));
        push({
          title: "Client saved",
          body: `${businessName} was added as ${clientCode}.`,
          tone: "success",
        });
      }
      goBack();
    } catch (error) {
      tellFailure("Could not save client", error);
    }
  }

  return (
    <>
      <DetailHeader title={isNew ? "Add Client" : "Edit Client"} onBack={goBack} backLabel={label} />
      <ScreenBody>
        <section className={SECTION}>
          <SelectField
            form={form}
            name="businessEntity"
            label="Business Entity"
            required
            placeholder="Select.."
            options={entities}
            addNew={addEntity}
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
          <SelectField
            form={form}
            name="source"
            label="Source"
            placeholder="Select source"
            options={sources}
            addNew={addSource}
          />
          <SelectField
            form={form}
            name="currency"
            label="Currency"
            required
            placeholder="Select currency"
            options={withCurrent(CURRENCIES, values.currency)}
          />
          <TextField form={form} name="pan" label="Business PAN" mono />
          <TextField form={form} name="registrationNo" label="CIN / LLPIN" mono />
          <TextField form={form} name="tan" label="TAN" mono capitals />
        </section>

        <h2 className="mt-2 font-bold text-heading text-primary">GST & Address</h2>
        <section className={SECTION}>
          <GstinField
            value={values.gstin}
            onChange={(gstin) => set({ gstin })}
            onVerified={(verified) => set((current) => filledFrom(current, verified, isNew))}
          />
          <div className="flex flex-col gap-y-3">
            <StateField form={form} name="placeOfSupply" label="Place of Supply" required />
            <TextField form={form} name="addressLine1" label="Address Line 1" />
            <TextField form={form} name="addressLine2" label="Address Line 2" />
            <TextField form={form} name="city" label="City" />
            <StateField form={form} name="state" label="State" />
            <SelectField
              form={form}
              name="country"
              label="Country"
              required
              placeholder="Select.."
              options={namedOptions(COUNTRIES, values.country)}
            />
            <TextField form={form} name="pincode" label="Pincode" mono />
          </div>
        </section>
      </ScreenBody>
      {/* On the left, where no message covers it. */}
      <footer className="flex shrink-0 gap-2 border-faint border-t bg-card px-5 py-3 short:py-2">
        <Button onClick={goBack}>Cancel</Button>
        <Button variant="primary" disabled={isSaving} onClick={save}>
          <Icon icon={Check} size={14} />
          {isSaving ? "Saving…" : "Save"}
        </Button>
      </footer>
    </>
  );
}
