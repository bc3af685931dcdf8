import { Landmark, Star, Trash2 } from "lucide-react";
import { useState } from "react";
import type { BankAccount } from "@/contract/bankAccounts";
import { useBankAccounts, useDeleteBankAccount, useSetPrimaryBankAccount } from "@/ui/data/bankAccounts";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { NewBankAccountForm } from "@/ui/modules/invoices/NewBankAccountForm";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

const formatAccountDetails = ({ accountName, ifsc, branch, accountType }: BankAccount) =>
  [accountName, ifsc, branch, accountType].filter(Boolean).join(" · ");

/** The bank accounts of a billing organisation, to which clients pay their invoices. */
export function BankAccountsSection({ billingOrgId }: { billingOrgId: string }) {
  const query = useBankAccounts(billingOrgId);
  const accounts = query.data ?? [];
  const [isAdding, setIsAdding] = useState(false);
  const primaryChange = useSaving(useSetPrimaryBankAccount().mutateAsync, {
    errorTitle: "Could not change the primary account",
  });
  const removal = useSaving(useDeleteBankAccount().mutateAsync, {
    errorTitle: "Could not remove bank account",
  });

  return (
    <section className="mt-5 border-faint border-t pt-3">
      <div className="flex min-h-8 items-center justify-between">
        <h3 className="font-bold text-heading text-primary">Bank Accounts</h3>
        {!isAdding && (
          <Button size="sm" variant="tinted" onClick={() => setIsAdding(true)}>
            + Add Account
          </Button>
        )}
      </div>
      <ul>
        {accounts.map((account) => {
          const { id, bankName, accountNumber, isPrimary } = account;
          return (
            <li key={id} className="flex items-center gap-3 border-faintest py-2 not-first:border-t">
              <Icon icon={Landmark} size={18} color="faint" />
              <div className="min-w-0 flex-1">
                <p className="truncate font-semibold text-primary">
                  {bankName} — {accountNumber}
                </p>
                <p className="truncate text-small text-subtle">{formatAccountDetails(account)}</p>
              </div>
              {isPrimary ? (
                <Badge variant="blue">Primary</Badge>
              ) : (
                <IconButton
                  icon={Star}
                  title="Set as primary"
                  aria-label={`Set as primary: ${bankName}`}
                  disabled={primaryChange.isSaving}
                  onClick={() => primaryChange.save(id)}
                />
              )}
              <IconButton
                icon={Trash2}
                color="danger"
                title="Remove"
                aria-label={`Remove ${bankName}`}
                disabled={removal.isSaving}
                onClick={() => removal.save(id)}
              />
            </li>
          );
        })}
      </ul>
      {accounts.length === 0 && !isAdding && (
        <QueryState query={query} noun="bank accounts">
          <p className="py-3 text-faint">No bank accounts added yet.</p>
        </QueryState>
      )}
      <NewBankAccountForm
        isShown={isAdding}
        billingOrgId={billingOrgId}
        priority={accounts.length}
        onAdded={() => setIsAdding(false)}
        onCancel={() => setIsAdding(false)}
      />
    </section>
  );
}
