import { defineHandlers } from "@server/api/defineHandlers";
import { registerTitle } from "@server/business/secretarial";
import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import type { RegisterRecord } from "@server/store/tables/secretarial";
import type { SecretarialRecord, secretarialRecordOperations } from "@/contract/secretarialRecords";
import { norm, str } from "@/rules/secretarial/common/textAndNumbers";
import { renameClass } from "@/rules/secretarial/registers/classes";

const describe = ({ number, ...record }: RegisterRecord): SecretarialRecord => record;

interface Renamed {
  from: string;
  to: string;
}

function renamedClass(
  { data: before }: RegisterRecord,
  { data }: Pick<RegisterRecord, "data">,
): Renamed | undefined {
  const [from, to] = [str(before.name), str(data.name)];
  return from && to && from !== to ? { from, to } : undefined;
}

/**
 * What names the class in the company's other registers follows it: it would count as a second one. Two classes of one
 * name couldn't be told apart again, so it takes no other's, and leaves alone what may be the other's.
 */
function renameInBook(firm: Firm, { id, companyId, updatedAt }: RegisterRecord, { from, to }: Renamed) {
  const records = firm.list("secretarialRecords", { companyId });
  const isAnothers = (name: string) =>
    records.some(
      (other) => other.register === "classes" && other.id !== id && norm(other.data.name) === norm(name),
    );
  if (isAnothers(to)) refuseField("name", `A class named "${to}" already exists.`);
  if (isAnothers(from)) return;
  for (const record of records) {
    const data = renameClass(record.register, record.data, from, to);
    if (data) firm.unrestricted.write("secretarialRecords", { ...record, data, updatedAt });
  }
}

export const secretarialRecords = defineHandlers<typeof secretarialRecordOperations>({
  "secretarial.records.list": {
    right: "secretarial:view",
    run: ({ firm }, { companyId, register }) => {
      firm.getOrThrow("secretarialCompanies", companyId);
      return { items: firm.list("secretarialRecords", { companyId, register }).map(describe) };
    },
  },
  "secretarial.records.create": {
    right: "secretarial:create",
    run: ({ firm }, fields) => {
      firm.getOrThrow("secretarialCompanies", fields.companyId);
      const last = firm.list("secretarialRecords", { companyId: fields.companyId }).at(-1)?.number ?? 0;
      const told = { summary: `added an entry to ${registerTitle(firm, fields)}` };
      return describe(firm.add("secretarialRecords", { ...fields, number: last + 1 }, told));
    },
  },
  "secretarial.records.update": {
    right: "secretarial:edit",
    run: ({ firm }, { id, ...changes }) => {
      const before = firm.getOrThrow("secretarialRecords", id);
      const renamed = before.register === "classes" && renamedClass(before, changes);
      const place = registerTitle(firm, before);
      const summary = renamed
        ? `renamed the class ${renamed.from} to ${renamed.to} in ${place}`
        : `changed an entry in ${place}`;
      return firm.runInTransaction(() => {
        const changed = firm.edit("secretarialRecords", id, changes, { summary });
        if (renamed) renameInBook(firm, changed, renamed);
        return describe(changed);
      });
    },
  },
  "secretarial.records.delete": {
    right: "secretarial:delete",
    run: ({ firm }, { id }) => {
      const told = {
        summary: `deleted an entry from ${registerTitle(firm, firm.getOrThrow("secretarialRecords", id))}`,
      };
      firm.remove("secretarialRecords", id, told);
      return {};
    },
  },
});
