import { useBankAccounts } from "@/ui/data/bankAccounts";
import { Select } from "@/ui/kit/fields/Select";
import { useRestoredState } from "@/ui/navigation/useRestoredState";
import { NewBankAccountForm } from "./NewBankAccountForm";

/** The value of the option to add a bank account. It is never passed to `onChange`. */
const ADD_NEW_SENTINEL = "__add_new_bank_account__";

interface BankAccountSelectProps {
  billingOrgId: string;
  value?: string | null;
  onChange: (bankAccountId: string) => void;
  disabled?: boolean;
  /**
   * Whether the select is on a page, not in a dialog. If the user leaves the page while adding a bank account, what they have
   * typed is restored when they come back.
   */
  isOnPage?: boolean;
}

/** Selects one of a billing organisation's bank accounts. The user can also add a new one. */
export function BankAccountSelect({
  billingOrgId,
  value,
  onChange,
  disabled,
  isOnPage,
}: BankAccountSelectProps) {
  const { data: accounts = [], isLoadingError } = useBankAccounts(billingOrgId || undefined);
  const [isAdding, setIsAdding] = useRestoredState(isOnPage ? "isAddingAccount" : undefined, false);
  return (
    <>
      <Select
        placeholder={isLoadingError && !disabled ? "Couldn't load bank accounts" : "Select bank account"}
        disabled={disabled}
        options={[
          ...(value ? [{ value: "", label: "None" }] : []),
          ...accounts.map(({ id, bankName, accountNumber }) => ({
            value: id,
            label: `${bankName} — ${accountNumber}`,
          })),
          { value: ADD_NEW_SENTINEL, label: "+ Add New Bank Account" },
        ]}
        value={value}
        onValueChange={(id) => (id === ADD_NEW_SENTINEL ? setIsAdding(true) : onChange(id))}
      />
      {!disabled && (
        <NewBankAccountForm
          key={billingOrgId}
          isShown={isAdding}
          billingOrgId={billingOrgId}
          priority={accounts.length}
          stateKey={isOnPage ? `newAccount ${billingOrgId}` : undefined}
          onAdded={(id) => {
            setIsAdding(false);
            onChange(id);
          }}
          onCancel={() => setIsAdding(false)}
        />
      )}
    </>
  );
}
