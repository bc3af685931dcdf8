import { Plus } from "lucide-react";
import type { KeyboardEvent } from "react";
import { bankAccountTypes } from "@/contract/constants/bankAccounts";
import { useCreateBankAccount } from "@/ui/data/bankAccounts";
import { Button } from "@/ui/kit/Button";
import { FieldContext } from "@/ui/kit/fields/field";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { fieldsFor, initialValues } from "@/ui/records/fieldsFor";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const accountFields = fieldsFor<"bankAccounts.create">()({
  bankName: "",
  accountName: "",
  accountNumber: "",
  ifsc: "",
  branch: "",
  accountType: "Current",
});
const TEXT_FIELDS = [
  ["bankName", "Bank name"],
  ["accountName", "Account name"],
  ["accountNumber", "Account number"],
  ["ifsc", "IFSC"],
  ["branch", "Branch (optional)"],
] as const;

interface NewBankAccountFormProps {
  /** While the form is hidden, it keeps unsaved text. */
  isShown: boolean;
  billingOrgId: string;
  priority: number;
  /** If given, unsaved text is stored in the tab under this key. */
  stateKey?: string;
  onAdded: (id: string) => void;
  onCancel: () => void;
}

/** Adds a bank account to a billing organisation. The component can be used inside another form. */
export function NewBankAccountForm({
  isShown,
  billingOrgId,
  priority,
  stateKey,
  onAdded,
  onCancel,
}: NewBankAccountFormProps) {
  const form = useRecordForm(accountFields, undefined, { stateKey });
  const { bankName, accountNumber, ifsc, accountType } = form.values;
  const createAccount = useCreateBankAccount().mutateAsync;
  const { save, isSaving } = useSaving(
    () => createAccount({ billingOrgId, priority, ...form.filledValues() }),
    {
      errorTitle: "Could not add bank account",
      close: ({ id }) => {
        // Clears the form for the next new account.
        form.set(initialValues(accountFields));
        onAdded(id);
      },
    },
  );
  const canSave = [bankName, accountNumber, ifsc].every((text) => text.trim()) && !isSaving;

  /** Saves the account when the user presses Enter. Otherwise, Enter would submit the surrounding form. */
  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== "Enter" || !(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    if (canSave) save();
  }

  /** Prevents saving the surrounding form while the new account has unsaved text, which would be lost. */
  const setUnsavedError = (field: HTMLInputElement | null) =>
    field?.setCustomValidity(form.isChanged ? "Save or cancel the new bank account first." : "");

  if (!isShown) return null;
  return (
    // The fields shouldn't get the label and error of the surrounding `FormField`, which belong to the select.
    <FieldContext value={{}}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only handles the Enter key of the fields */}
      <div
        className="mt-1 grid grid-cols-[repeat(auto-fit,minmax(max(220px,34%),1fr))] gap-2 rounded-control border border-faint p-2.5"
        onKeyDown={onKeyDown}
      >
        {TEXT_FIELDS.map(([name, label]) => (
          <Input
            key={name}
            ref={name === "bankName" ? setUnsavedError : undefined}
            autoFocus={name === "bankName"}
            aria-label={label}
            placeholder={label}
            value={form.values[name]}
            onChange={(event) => form.set({ [name]: event.target.value })}
          />
        ))}
        <Select
          aria-label="Account type"
          options={optionsFromNames(bankAccountTypes)}
          value={accountType}
          onValueChange={(type) => form.setAt("accountType", type)}
        />
        <div className="col-span-full flex justify-end gap-2">
          <Button size="sm" disabled={isSaving} onClick={onCancel}>
            Cancel
          </Button>
          <Button size="sm" variant="tinted" disabled={!canSave} onClick={() => save()}>
            <Icon icon={Plus} size={13} />
            Save Account
          </Button>
        </div>
      </div>
    </FieldContext>
  );
}
