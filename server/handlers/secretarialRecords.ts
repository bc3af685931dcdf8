import { defineHandlers } from "@server/api/defineHandlers";
import { registerTitle } from "@server/business/secretarial";
import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import type { RegisterRecord } from "@server/store/tables/secretarial";
import type { SecretarialRecord, secretarialRecordOperations } from "@/contract/secretarialRecords";
import { norm, str } from "@/rules/secretarial/common/textAndNumbers";
import { renameClass } from "@/rules/secretarial/registers/classes";

const describe = ({ number, ...record }: RegisterRecord): SecretarialRecord => record;

interface ShareClassRename {
  from: string;
  to: string;
}

function detectShareClassRename(
  { data: before }: RegisterRecord,
  { data }: Pick<RegisterRecord, "data">,
): ShareClassRename | undefined {
  const [from, to] = [str(before.name), str(data.name)];
  return from && to && from !== to ? { from, to } : undefined;
}

/**
 * Renames a share class in the company's other registers, which refer to it by its name. Refuses the name of another
 * class. If another class also has the old name, the other registers stay unchanged, because they may mean that class.
 */
function renameShareClassInRegisters(
  firm: Firm,
  { id, companyId, updatedAt }: RegisterRecord,
  { from, to }: ShareClassRename,
) {
  const records = firm.list("secretarialRecords", { companyId });
  const isNameOfOtherClass = (name: string) =>
    records.some(
      (other) => other.register === "classes" && other.id !== id && norm(other.data.name) === norm(name),
    );
  if (isNameOfOtherClass(to)) refuseField("name", `A class named "${to}" already exists.`);
  if (isNameOfOtherClass(from)) return;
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
      const lastNumber = firm.list("secretarialRecords", { companyId: fields.companyId }).at(-1)?.number ?? 0;
      const logDetails = { summary: `added an entry to ${registerTitle(firm, fields)}` };
      return describe(firm.add("secretarialRecords", { ...fields, number: lastNumber + 1 }, logDetails));
    },
  },
  "secretarial.records.update": {
    right: "secretarial:edit",
    run: ({ firm }, { id, ...changes }) => {
      const before = firm.getOrThrow("secretarialRecords", id);
      const shareClassRename = before.register === "classes" && detectShareClassRename(before, changes);
      const title = registerTitle(firm, before);
      const summary = shareClassRename
        ? `renamed the class ${shareClassRename.from} to ${shareClassRename.to} in ${title}`
        : `changed an entry in ${title}`;
      return firm.runInTransaction(() => {
        const changed = firm.edit("secretarialRecords", id, changes, { summary });
        if (shareClassRename) renameShareClassInRegisters(firm, changed, shareClassRename);
        return describe(changed);
      });
    },
  },
  "secretarial.records.delete": {
    right: "secretarial:delete",
    run: ({ firm }, { id }) => {
      const logDetails = {
        summary: `deleted an entry from ${registerTitle(firm, firm.getOrThrow("secretarialRecords", id))}`,
      };
      firm.remove("secretarialRecords", id, logDetails);
      return {};
    },
  },
});
