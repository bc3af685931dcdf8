import { useBankAccounts } from "@/ui/data/bankAccounts";
import { Select } from "@/ui/kit/fields/Select";
import { useRestoredState } from "@/ui/navigation/useRestoredState";
import { NewBankAccount } from "./NewBankAccount";

/** The last entry of the list. No owner ever gets it. */
const ADD_NEW_SENTINEL = "__add_new_bank_account__";

interface BankAccountSelectProps {
  billingOrgId: string;
  value?: string | null;
  onChange: (bankAccountId: string) => void;
  disabled?: boolean;
  /** Whether it stands in the form of a screen, whose navigation entry keeps what is typed. */
  isInPage?: boolean;
}

/** One of an organisation's bank accounts. One that isn't listed yet is added on the spot. */
export function BankAccountSelect({
  billingOrgId,
  value,
  onChange,
  disabled,
  isInPage,
}: BankAccountSelectProps) {
  const { data: accounts = [], isLoadingError } = useBankAccounts(billingOrgId || undefined);
  const [isAdding, setIsAdding] = useRestoredState(isInPage ? "isAddingAccount" : undefined, false);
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
        <NewBankAccount
          key={billingOrgId}
          isShown={isAdding}
          billingOrgId={billingOrgId}
          priority={accounts.length}
          keptAs={isInPage ? `newAccount ${billingOrgId}` : undefined}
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
