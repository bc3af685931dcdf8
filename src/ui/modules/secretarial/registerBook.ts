import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SecretarialDocument } from "@/contract/secretarialDocuments";
import type { SecretarialRecord } from "@/contract/secretarialRecords";
import { groupBy } from "@/rules/groupBy";
import type { RegisterEntry, RulesContext, SlotCounts } from "@/rules/secretarial/common/model";
import { slugify } from "@/rules/secretarial/documents/slugify";

/** The data of all registers of a company. */
export interface RegisterBook {
  /** The records of all registers, in the order in which they were added. */
  records: readonly SecretarialRecord[];
  /** The same data, in the form that the rules read. */
  ctx: RulesContext;
  recordById: (recordId: string) => SecretarialRecord | undefined;
  /** Returns the documents that are attached to a record. */
  docsFor: (recordId: string | undefined) => readonly SecretarialDocument[];
}

/**
 * Counts an entry's documents in each slot. An entry has a slot for each kind of document that belongs to it, such as
 * the proof of a demat account.
 */
function countBySlot(documents: readonly SecretarialDocument[]): SlotCounts {
  // Without a prototype, because a slot could have the name of one of its properties, such as "constructor".
  const counts: Record<string, number> = Object.create(null);
  for (const { slot } of documents) counts[slot] = (counts[slot] ?? 0) + 1;
  return counts;
}

const NO_ITEMS: readonly never[] = [];

export function createRegisterBook(
  { data, name, cin, kind, incDate }: SecretarialCompany,
  records: readonly SecretarialRecord[],
  documents: readonly SecretarialDocument[],
  settings?: RulesContext["lists"],
): RegisterBook {
  const recordsById = new Map(records.map((record) => [record.id, record]));
  const recordsByRegister = groupBy(records, ({ register }) => register);
  const entriesByRegister = new Map<SecretarialRegister, RegisterEntry[]>();
  for (const [register, registerRecords] of recordsByRegister) {
    entriesByRegister.set(
      register,
      registerRecords.map((record) => ({ ...record.data, id: record.id })),
    );
  }
  const documentsByRecord = groupBy(documents, ({ recordId }) => recordId);
  const slotCountsByRecord = new Map(
    [...documentsByRecord].map(([recordId, recordDocuments]) => [recordId, countBySlot(recordDocuments)]),
  );
  return {
    records,
    recordById: (recordId) => recordsById.get(recordId),
    docsFor: (recordId = "") => documentsByRecord.get(recordId) ?? NO_ITEMS,
    ctx: {
      company: { ...data, name, cin, kind, incDate },
      all: (register) => entriesByRegister.get(register) ?? NO_ITEMS,
      filesFor: (recordId = "") => slotCountsByRecord.get(recordId) ?? {},
      lists: settings,
    },
  };
}

/** Converts a name to a part of a file name, such as "abc-pvt-ltd". */
export const slug = (name: string): string => slugify(name || "company");
