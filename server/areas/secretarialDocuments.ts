import { registerPlace } from "@server/business/secretarial";
import { answers } from "@server/door/answers";
import type { RegisterDocument } from "@server/store/tables/secretarial";
import type { SecretarialDocument, secretarialDocumentOperations } from "@/contract/secretarialDocuments";

const describe = ({ companyId, ...document }: RegisterDocument): SecretarialDocument => document;

export const secretarialDocuments = answers<typeof secretarialDocumentOperations>({
  "secretarial.documents.list": {
    right: "secretarial:view",
    run: ({ firm }, { companyId }) => {
      firm.need("secretarialCompanies", companyId);
      return { items: firm.list("secretarialDocuments", { companyId }).map(describe) };
    },
  },
  "secretarial.documents.upload": {
    right: "secretarial:edit",
    run: ({ firm }, { recordId, slot, ...file }) =>
      firm.together(() => {
        const record = firm.need("secretarialRecords", recordId);
        const { originalName: fileName, ...kept } = firm.files.keep(file);
        const told = {
          summary: `attached ${fileName} to an entry in ${registerPlace(firm, record)}`,
        };
        const document = { ...kept, fileName, recordId: record.id, slot, companyId: record.companyId };
        return describe(firm.add("secretarialDocuments", document, told));
      }),
  },
  "secretarial.documents.get": {
    right: "secretarial:view",
    run: ({ firm }, { id }) => {
      const { originalName: fileName, ...file } = firm.files.need(firm.need("secretarialDocuments", id).id);
      return { fileName, ...file };
    },
  },
  "secretarial.documents.delete": {
    right: "secretarial:edit",
    run: ({ firm }, { id }) =>
      firm.together(() => {
        const { recordId, fileName } = firm.need("secretarialDocuments", id);
        const place = registerPlace(firm, firm.need("secretarialRecords", recordId));
        const told = { summary: `removed ${fileName} from an entry in ${place}` };
        firm.files.drop(firm.remove("secretarialDocuments", id, told).id);
        return {};
      }),
  },
});
