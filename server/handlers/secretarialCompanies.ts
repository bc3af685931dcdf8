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

const toCompany = memoize(
  (company: RecordOf<"secretarialCompanies">, clientName?: string): SecretarialCompany => ({
    clientName,
    ...company,
  }),
);
function createCompanyDescriber(firm: Firm) {
  const clientNames = firm.namesById("clients");
  return (company: RecordOf<"secretarialCompanies">) =>
    toCompany(company, company.clientId ? clientNames.get(company.clientId) : undefined);
}

export const secretarialCompanies = defineHandlers<typeof secretarialCompanyOperations>({
  "secretarial.companies.list": {
    right: "secretarial:view",
    run: ({ firm }, { search }) => ({
      items: firm.search("secretarialCompanies", search).map(createCompanyDescriber(firm)),
    }),
  },
  "secretarial.companies.create": {
    right: "secretarial:create",
    run: ({ firm }, { data = {}, ...fields }) =>
      createCompanyDescriber(firm)(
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
      const logDetails = { summary: `changed the company ${name}` };
      return createCompanyDescriber(firm)(firm.edit("secretarialCompanies", id, changes, logDetails));
    },
  },
  "secretarial.companies.linkClient": {
    right: "secretarial:edit",
    run: ({ firm }, { id, clientId, madeOf }) => {
      const company = firm.getOrThrow("secretarialCompanies", id);
      checkEditConflict(linkSecretarialCompanyClientInputSchema, madeOf, company, { clientId });
      const { name } = company;
      const logDetails = clientId
        ? { happened: "linked", summary: `linked the company ${name} to ${firm.nameOf("clients", clientId)}` }
        : { happened: "unlinked", summary: `unlinked the company ${name} from its client` };
      return createCompanyDescriber(firm)(firm.edit("secretarialCompanies", id, { clientId }, logDetails));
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
        const logDetails = {
          happened: "imported",
          summary: `imported the company ${fields.name} with ${records.length} entries`,
        };
        const company = firm.add("secretarialCompanies", { ...fields, data }, logDetails);
        const { id: companyId, createdAt, updatedAt, version } = company;
        for (const [index, record] of records.entries()) {
          const entry = { ...record, id: randomUUID(), companyId, number: index + 1 };
          firm.unrestricted.write("secretarialRecords", { ...entry, version, createdAt, updatedAt });
        }
        return { company: createCompanyDescriber(firm)(company), imported: records.length };
      }),
  },
});
