import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import type { RecordOf } from "@server/store/tables";

/** Of these records exactly one is primary: the chosen one, else the one that was, else the first. */
export function settlePrimary<N extends "billingOrgs" | "bankAccounts">(
  { whole }: Firm,
  table: N,
  records: readonly RecordOf<N>[],
  chosenId?: string,
): void {
  const primary =
    records.find(({ id }) => id === chosenId) ?? records.find(({ isPrimary }) => isPrimary) ?? records[0];
  for (const record of records) {
    const isPrimary = record === primary;
    const changed: RecordOf<N> = { ...record, isPrimary };
    if (record.isPrimary !== isPrimary) whole.write(table, changed);
  }
}

interface Paid {
  billingOrgId: string;
  bankAccountId?: string | null;
}

/** The account that a document asks to be paid into: its own or, once that was removed, the organisation's primary one. */
export function openAccounts({ whole }: Firm): (document: Paid) => string | undefined {
  const accounts = whole.list("bankAccounts");
  return ({ billingOrgId, bankAccountId }) => {
    if (!bankAccountId) return undefined;
    const open = accounts.filter((account) => account.billingOrgId === billingOrgId);
    return (open.find(({ id }) => id === bankAccountId) ?? open.find(({ isPrimary }) => isPrimary))?.id;
  };
}

/** An account must be the organisation's own. What a document held before is taken, though it was deleted since. */
export function checkAccount(firm: Firm, { billingOrgId, bankAccountId }: Paid, before?: Paid): void {
  if (!bankAccountId) return;
  if (before?.bankAccountId === bankAccountId && before.billingOrgId === billingOrgId) return;
  if (firm.need("bankAccounts", bankAccountId).billingOrgId === billingOrgId) return;
  refuseField(
    "bankAccountId",
    "This account belongs to another billing organisation. Choose one of its own.",
  );
}
