import { randomUUID } from "node:crypto";
import { defineHandlers } from "@server/api/defineHandlers";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { memoize } from "@server/store/memoize";
import type { RecordOf } from "@server/store/tables";
import {
  linkSecretarialCompanyClientInputSchema,
  type SecretarialCompany,
  type secretarialCompanyOperations,
} from "@/contract/secretarialCompanies";

const described = memoize(
  (company: RecordOf<"secretarialCompanies">, clientName?: string): SecretarialCompany => ({
    clientName,
    ...company,
  }),
);
function describe(firm: Firm) {
  const clients = firm.namesById("clients");
  return (company: RecordOf<"secretarialCompanies">) =>
    described(company, company.clientId ? clients.get(company.clientId) : undefined);
}

export const secretarialCompanies = defineHandlers<typeof secretarialCompanyOperations>({
  "secretarial.companies.list": {
    right: "secretarial:view",
    run: ({ firm }, { search }) => ({
      items: firm.search("secretarialCompanies", search).map(describe(firm)),
    }),
  },
  "secretarial.companies.create": {
    right: "secretarial:create",
    run: ({ firm }, { data = {}, ...fields }) =>
      describe(firm)(
        firm.add(
          "secretarialCompanies",
          { ...fields, data },
          { summary: `added the company ${fields.name}` },
        ),
      ),
  },
  "secretarial.companies.update": {
    right: "secretarial:edit",
    run: ({ firm }, { id, ...changes }) => {
      const { name } = { ...firm.getOrThrow("secretarialCompanies", id), ...changes };
      const told = { summary: `changed the company ${name}` };
      return describe(firm)(firm.edit("secretarialCompanies", id, changes, told));
    },
  },
  "secretarial.companies.linkClient": {
    right: "secretarial:edit",
    run: ({ firm }, { id, clientId, madeOf }) => {
      const company = firm.getOrThrow("secretarialCompanies", id);
      checkEditConflict(linkSecretarialCompanyClientInputSchema, madeOf, company, { clientId });
      const { name } = company;
      const told = clientId
        ? { happened: "linked", summary: `linked the company ${name} to ${firm.nameOf("clients", clientId)}` }
        : { happened: "unlinked", summary: `ended the link of the company ${name} to its client` };
      return describe(firm)(firm.edit("secretarialCompanies", id, { clientId }, told));
    },
  },
  "secretarial.companies.delete": {
    right: "secretarial:delete",
    run: ({ firm }, { id }) => {
      const { name } = firm.getOrThrow("secretarialCompanies", id);
      firm.remove("secretarialCompanies", id, {
        summary: `deleted the company ${name} with all its registers`,
      });
      return {};
    },
  },
  "secretarial.companies.import": {
    right: "secretarial:create",
    run: ({ firm }, { company: { data = {}, ...fields }, records }) =>
      firm.runInTransaction(() => {
        const told = {
          happened: "imported",
          summary: `imported the company ${fields.name} with ${records.length} entries`,
        };
        const company = firm.add("secretarialCompanies", { ...fields, data }, told);
        const { id: companyId, createdAt, updatedAt, version } = company;
        for (const [index, record] of records.entries()) {
          const entry = { ...record, id: randomUUID(), companyId, number: index + 1 };
          firm.unrestricted.write("secretarialRecords", { ...entry, version, createdAt, updatedAt });
        }
        return { company: describe(firm)(company), imported: records.length };
      }),
  },
});
