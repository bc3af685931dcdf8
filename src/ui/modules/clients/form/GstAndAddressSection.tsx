import { FormSection } from "@/ui/records/FormSection";
import type { ValuesOf } from "@/ui/records/fieldsFor";
import type { FormOf } from "@/ui/records/useRecordForm";
import { AddressFields } from "./AddressFields";
import { type commonClientFields, fillFromGstin, type gstinVerificationField } from "./clientForm";
import { GstinField } from "./GstinField";

type SectionValues = ValuesOf<typeof commonClientFields & typeof gstinVerificationField>;

interface GstAndAddressSectionProps {
  form: FormOf<SectionValues> & {
    set: (next: (values: SectionValues) => Partial<SectionValues>) => void;
  };
  /** False for a stored client, whose business entity can't be changed. */
  isNew: boolean;
}

/** Verifying the GSTIN also fills in empty fields outside of this section. */
export const GstAndAddressSection = ({ form, isNew }: GstAndAddressSectionProps) => (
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
