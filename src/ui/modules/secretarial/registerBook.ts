import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SecretarialDocument } from "@/contract/secretarialDocuments";
import type { SecretarialRecord } from "@/contract/secretarialRecords";
import { groupBy } from "@/rules/groupBy";
import type { RegisterEntry, RulesContext, SlotCounts } from "@/rules/secretarial/common/model";
import { slugify } from "@/rules/secretarial/documents/slugify";

/** All that stands in a company's registers, as every page of them reads it. */
export interface RegisterBook {
  /** Of all registers, in the order in which they were recorded. */
  records: readonly SecretarialRecord[];
  /** What the rules read of it. */
  ctx: RulesContext;
  recordById: (recordId: string) => SecretarialRecord | undefined;
  /** The files that are attached to an entry. */
  docsFor: (recordId: string | undefined) => readonly SecretarialDocument[];
}

/** A slot may be called anything, "constructor" too: the counts have no prototype. */
function slotCounts(documents: readonly SecretarialDocument[]): SlotCounts {
  const counts: Record<string, number> = Object.create(null);
  for (const { slot } of documents) counts[slot] = (counts[slot] ?? 0) + 1;
  return counts;
}

const NOTHING: readonly never[] = [];

export function registerBookOf(
  { data, name, cin, kind, incDate }: SecretarialCompany,
  records: readonly SecretarialRecord[],
  documents: readonly SecretarialDocument[],
  lists?: RulesContext["lists"],
): RegisterBook {
  const byId = new Map(records.map((record) => [record.id, record]));
  const byRegister = groupBy(records, ({ register }) => register);
  const entries = new Map<SecretarialRegister, RegisterEntry[]>();
  for (const [register, held] of byRegister) {
    entries.set(
      register,
      held.map((record) => ({ ...record.data, id: record.id })),
    );
  }
  const attached = groupBy(documents, ({ recordId }) => recordId);
  const counts = new Map([...attached].map(([recordId, held]) => [recordId, slotCounts(held)]));
  return {
    records,
    recordById: (recordId) => byId.get(recordId),
    docsFor: (recordId = "") => attached.get(recordId) ?? NOTHING,
    ctx: {
      company: { ...data, name, cin, kind, incDate },
      all: (register) => entries.get(register) ?? NOTHING,
      filesFor: (recordId = "") => counts.get(recordId) ?? {},
      lists,
    },
  };
}

/** What the names of exported files begin with: "abc-pvt-ltd". */
export const slug = (name: string): string => slugify(name || "company");
