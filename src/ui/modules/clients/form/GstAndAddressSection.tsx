import { FormSection } from "@/ui/records/FormSection";
import type { ValuesOf } from "@/ui/records/fieldsFor";
import type { FormOf } from "@/ui/records/useRecordForm";
import { AddressFields } from "./AddressFields";
import { type commonClientFields, fillFromGstin, type gstinVerificationField } from "./clientForm";
import { GstinField } from "./GstinField";

type ClientMaster = ValuesOf<typeof commonClientFields & typeof gstinVerificationField>;

interface GstAndAddressProps {
  form: FormOf<ClientMaster> & {
    set: (next: (values: ClientMaster) => Partial<ClientMaster>) => void;
  };
  /** A client who exists keeps his business entity. */
  isNew: boolean;
}

/** Where a client is billed. A verified GSTIN fills in what is empty. */
export const GstAndAddressSection = ({ form, isNew }: GstAndAddressProps) => (
  <FormSection title="GST & Address">
    <GstinField
      value={form.values.gstin}
      onChange={(gstin) => form.set(() => ({ gstin }))}
      onVerified={(verified) => form.set((current) => fillFromGstin(current, verified, isNew))}
      error={form.fieldError("gstin")}
    />
    <div className="flex flex-col gap-y-3">
      <AddressFields form={form} required />
    </div>
  </FormSection>
);
