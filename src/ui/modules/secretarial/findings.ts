import type { SecretarialRegister } from "@/contract/choices/secretarialRecords";
import { allChecks, allDues, navFlags } from "@/rules/secretarial/book/companyWide";
import type { RegisterBook } from "./registerBook";

/** What the rules say of a whole book. They go through every entry: ask once for each state of it. */
export function findingsOf({ records, ctx }: RegisterBook) {
  const dues = allDues(ctx);
  const checks = allChecks(ctx);
  const counts = new Map<SecretarialRegister, number>();
  for (const { register } of records) counts.set(register, (counts.get(register) ?? 0) + 1);
  return { dues, checks, counts, flags: navFlags(dues, checks) };
}

export type Findings = ReturnType<typeof findingsOf>;

export const NO_FINDINGS: Findings = { dues: [], checks: [], counts: new Map(), flags: new Set() };
