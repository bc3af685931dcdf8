import type { Invoice } from "@/contract/invoices";
import { useClients } from "@/ui/data/clients";
import { OPTIONS_NOT_LOADED, withCurrent } from "@/ui/kit/fields/selectOptions";
import { valueAt } from "@/ui/records/fieldPaths";
import { RecordField, SelectField } from "@/ui/records/RecordFields";
import type { FormOf } from "@/ui/records/useRecordForm";
import { BankAccountSelect } from "./BankAccountSelect";
import { BillingOrgSelect } from "./BillingOrgSelect";

interface BankAccountFieldProps {
  form: FormOf<{ billingOrgId: string; clientId: string; bankAccountId: string | null }> & {
    before: { billingOrgId: string };
  };
}

interface PartyFieldsProps extends BankAccountFieldProps {
  /** The invoice that the form is for. Its client and billing organisation are options even if they were deleted. */
  invoice?: Invoice;
}

/** The fields for the billing organisation and the client. */
export function PartyFields({ form, invoice }: PartyFieldsProps) {
  const clients = useClients().data;
  return (
    <>
      <RecordField form={form} name="billingOrgId" label="Billing Organization" required>
        {({ value, onChange }) => (
          <BillingOrgSelect
            invoice={invoice}
            value={value}
            onValueChange={(id) => {
              if (id === value) return;
              onChange(id);
              // Each bank account belongs to one billing organisation. If the user selects the original organisation
              // again, its account is selected again, too.
              const initialValues = id === form.before.billingOrgId ? form.before : form.fields;
              form.setAt("bankAccountId", valueAt(initialValues, "bankAccountId"));
            }}
          />
        )}
      </RecordField>
      <SelectField
        form={form}
        name="clientId"
        label="Client"
        required
        isSearchable
        placeholder="Search client..."
        options={withCurrent(
          clients?.map(({ id, businessName, clientCode }) => ({
            value: id,
            label: [businessName, clientCode].filter(Boolean).join(" · "),
          })) ?? OPTIONS_NOT_LOADED,
          invoice?.clientId,
          invoice?.clientName,
        )}
      />
    </>
  );
}

/** The field for the bank account that receives the money. */
export const BankAccountField = ({ form }: BankAccountFieldProps) => (
  <RecordField form={form} name="bankAccountId" label="Bank Account">
    {({ value, onChange }) => (
      <BankAccountSelect
        billingOrgId={form.values.billingOrgId}
        value={value}
        onChange={onChange}
        disabled={!form.values.billingOrgId}
      />
    )}
  </RecordField>
);
