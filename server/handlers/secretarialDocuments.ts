import { defineHandlers } from "@server/api/defineHandlers";
import { registerTitle } from "@server/business/secretarial";
import type { RegisterDocument } from "@server/store/tables/secretarial";
import type { SecretarialDocument, secretarialDocumentOperations } from "@/contract/secretarialDocuments";

const describe = ({ companyId, ...document }: RegisterDocument): SecretarialDocument => document;

export const secretarialDocuments = defineHandlers<typeof secretarialDocumentOperations>({
  "secretarial.documents.list": {
    right: "secretarial:view",
    run: ({ firm }, { companyId }) => {
      firm.getOrThrow("secretarialCompanies", companyId);
      return { items: firm.list("secretarialDocuments", { companyId }).map(describe) };
    },
  },
  "secretarial.documents.upload": {
    right: "secretarial:edit",
    run: ({ firm }, { recordId, slot, ...file }) =>
      firm.runInTransaction(() => {
        const record = firm.getOrThrow("secretarialRecords", recordId);
        const { originalName: fileName, ...storedFile } = firm.files.save(file);
        const logDetails = {
          summary: `attached ${fileName} to an entry in ${registerTitle(firm, record)}`,
        };
        const document = { ...storedFile, fileName, recordId: record.id, slot, companyId: record.companyId };
        return describe(firm.add("secretarialDocuments", document, logDetails));
      }),
  },
  "secretarial.documents.get": {
    right: "secretarial:view",
    run: ({ firm }, { id }) => {
      const { originalName: fileName, ...file } = firm.files.getOrThrow(
        firm.getOrThrow("secretarialDocuments", id).id,
      );
      return { fileName, ...file };
    },
  },
  "secretarial.documents.delete": {
    right: "secretarial:edit",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const { recordId, fileName } = firm.getOrThrow("secretarialDocuments", id);
        const title = registerTitle(firm, firm.getOrThrow("secretarialRecords", recordId));
        const logDetails = { summary: `removed ${fileName} from an entry in ${title}` };
        firm.files.delete(firm.remove("secretarialDocuments", id, logDetails).id);
        return {};
      }),
  },
});
