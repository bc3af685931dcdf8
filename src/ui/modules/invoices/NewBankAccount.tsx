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
const TEXTS = [
  ["bankName", "Bank name"],
  ["accountName", "Account name"],
  ["accountNumber", "Account number"],
  ["ifsc", "IFSC"],
  ["branch", "Branch (optional)"],
] as const;

interface NewBankAccountProps {
  /** Hidden, it keeps what was typed for the next time. */
  isShown: boolean;
  billingOrgId: string;
  priority: number;
  /** Where the navigation entry keeps what is typed, within the form of a screen. */
  keptAs?: string;
  onAdded: (id: string) => void;
  onCancel: () => void;
}

/** Adds a bank account to an organisation from within another form. */
export function NewBankAccount({
  isShown,
  billingOrgId,
  priority,
  keptAs,
  onAdded,
  onCancel,
}: NewBankAccountProps) {
  const form = useRecordForm(accountFields, undefined, { stateKey: keptAs });
  const { bankName, accountNumber, ifsc, accountType } = form.values;
  const create = useCreateBankAccount().mutateAsync;
  const { save, isSaving } = useSaving(() => create({ billingOrgId, priority, ...form.filledValues() }), {
    errorTitle: "Could not add bank account",
    close: ({ id }) => {
      // The next one starts empty.
      form.set(initialValues(accountFields));
      onAdded(id);
    },
  });
  const canSave = [bankName, accountNumber, ifsc].every((text) => text.trim()) && !isSaving;

  /** Enter would save the form that the account is chosen in. */
  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== "Enter" || !(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    if (canSave) save();
  }

  /** Saving what is around would drop the account. */
  const holdBack = (field: HTMLInputElement | null) =>
    field?.setCustomValidity(form.isChanged ? "Save this account first, or cancel it." : "");

  if (!isShown) return null;
  return (
    // The label around the select isn't theirs.
    <FieldContext value={{}}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the fields' Enter to itself */}
      <div
        className="mt-1 grid grid-cols-[repeat(auto-fit,minmax(max(220px,34%),1fr))] gap-2 rounded-control border border-faint p-2.5"
        onKeyDown={onKeyDown}
      >
        {TEXTS.map(([name, label]) => (
          <Input
            key={name}
            ref={name === "bankName" ? holdBack : undefined}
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
