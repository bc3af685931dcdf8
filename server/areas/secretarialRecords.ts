import { registerPlace } from "@server/business/secretarial";
import { answers } from "@server/door/answers";
import type { RegisterRecord } from "@server/store/tables/secretarial";
import type { SecretarialRecord, secretarialRecordOperations } from "@/contract/secretarialRecords";

const describe = ({ number, ...record }: RegisterRecord): SecretarialRecord => record;

export const secretarialRecords = answers<typeof secretarialRecordOperations>({
  "secretarial.records.list": {
    right: "secretarial:view",
    run: ({ firm }, { companyId, register }) => {
      firm.need("secretarialCompanies", companyId);
      return { items: firm.list("secretarialRecords", { companyId, register }).map(describe) };
    },
  },
  "secretarial.records.create": {
    right: "secretarial:create",
    run: ({ firm }, fields) => {
      firm.need("secretarialCompanies", fields.companyId);
      const last = firm.list("secretarialRecords", { companyId: fields.companyId }).at(-1)?.number ?? 0;
      const told = { summary: `added an entry to ${registerPlace(firm, fields)}` };
      return describe(firm.add("secretarialRecords", { ...fields, number: last + 1 }, told));
    },
  },
  "secretarial.records.update": {
    right: "secretarial:edit",
    run: ({ firm }, { id, ...changes }) => {
      const told = {
        summary: `changed an entry in ${registerPlace(firm, firm.need("secretarialRecords", id))}`,
      };
      return describe(firm.edit("secretarialRecords", id, changes, told));
    },
  },
  "secretarial.records.delete": {
    right: "secretarial:delete",
    run: ({ firm }, { id }) => {
      const told = {
        summary: `deleted an entry from ${registerPlace(firm, firm.need("secretarialRecords", id))}`,
      };
      firm.remove("secretarialRecords", id, told);
      return {};
    },
  },
});
