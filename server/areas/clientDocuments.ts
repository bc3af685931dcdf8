import { answers } from "@server/answers";
import type { clientDocumentOperations } from "@/contract/clientDocuments";

/** What the firm shares with a client, and what the client hands in. */
export const clientDocuments = answers<typeof clientDocumentOperations>({
  "clientDocuments.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => {
      firm.need("clients", clientId);
      return { items: firm.list("clientDocuments", { clientId }) };
    },
  },
  "clientDocuments.upload": {
    right: "clients:edit",
    run: ({ firm }, { clientId, ...file }) =>
      firm.together(() => firm.add("clientDocuments", { ...firm.files.keep(file), clientId })),
  },
  "clientDocuments.get": {
    right: "clients:view",
    run: ({ firm }, { id }) => firm.files.need(firm.need("clientDocuments", id).id),
  },
  "clientDocuments.delete": {
    right: "clients:edit",
    run: ({ firm }, { id }) =>
      firm.together(() => {
        firm.files.drop(firm.remove("clientDocuments", id).id);
        return {};
      }),
  },
});
