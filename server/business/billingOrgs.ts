import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import type { RecordOf } from "@server/store/tables";

/** Makes exactly one record primary: the one with `chosenId`, else the one that is primary now, else the first. */
export function ensureOnePrimary<N extends "billingOrgs" | "bankAccounts">(
  { unrestricted }: Firm,
  table: N,
  records: readonly RecordOf<N>[],
  chosenId?: string,
): void {
  const primary =
    records.find(({ id }) => id === chosenId) ?? records.find(({ isPrimary }) => isPrimary) ?? records[0];
  for (const record of records) {
    const isPrimary = record === primary;
    const changed: RecordOf<N> = { ...record, isPrimary };
    if (record.isPrimary !== isPrimary) unrestricted.write(table, changed);
  }
}

interface BankAccountChoice {
  billingOrgId: string;
  bankAccountId?: string | null;
}

/**
 * Returns a function that finds the bank account for a document: the chosen one or, if that was deleted, the billing
 * organisation's primary one.
 */
export function createBankAccountFinder({
  unrestricted,
}: Firm): (document: BankAccountChoice) => string | undefined {
  const accounts = unrestricted.list("bankAccounts");
  return ({ billingOrgId, bankAccountId }) => {
    if (!bankAccountId) return undefined;
    const orgAccounts = accounts.filter((account) => account.billingOrgId === billingOrgId);
    return (
      orgAccounts.find(({ id }) => id === bankAccountId) ?? orgAccounts.find(({ isPrimary }) => isPrimary)
    )?.id;
  };
}

/**
 * Refuses a bank account of another billing organisation. The account that a document had `before` is accepted even if
 * it was deleted since.
 */
export function checkBankAccount(
  firm: Firm,
  { billingOrgId, bankAccountId }: BankAccountChoice,
  before?: BankAccountChoice,
): void {
  if (!bankAccountId) return;
  if (before?.bankAccountId === bankAccountId && before.billingOrgId === billingOrgId) return;
  if (firm.getOrThrow("bankAccounts", bankAccountId).billingOrgId === billingOrgId) return;
  refuseField(
    "bankAccountId",
    "This bank account belongs to another billing organisation. Choose an account of the selected organisation.",
  );
}
