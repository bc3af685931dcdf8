import type { Invoice } from "@/contract/invoices";
import { useClients } from "@/ui/data/clients";
import { OPTIONS_NOT_LOADED, withCurrent } from "@/ui/kit/fields/selectOptions";
import { valueAt } from "@/ui/records/fieldPaths";
import { RecordField, SelectField } from "@/ui/records/RecordFields";
import type { FormOf } from "@/ui/records/useRecordForm";
import { BankAccountSelect } from "./BankAccountSelect";
import { BillingOrgSelect } from "./BillingOrgSelect";

interface PartyFieldsProps {
  form: FormOf<{ billingOrgId: string; clientId: string; bankAccountId: string | null }> & {
    before: { billingOrgId: string };
  };
}

interface PartiesProps extends PartyFieldsProps {
  /** What the form is about: its parties can be chosen also once they are deleted. */
  invoice?: Invoice;
}

/** Which of the firm's organisations gets money, and from whom. */
export function PartyFields({ form, invoice }: PartiesProps) {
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
              // Its money doesn't go into another's account. Its own comes back with it.
              const filledBy = id === form.before.billingOrgId ? form.before : form.fields;
              form.setAt("bankAccountId", valueAt(filledBy, "bankAccountId"));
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

/** The organisation's account that the money goes to. */
export const BankAccountField = ({ form }: PartyFieldsProps) => (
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
