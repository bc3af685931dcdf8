import { answers } from "@server/door/answers";
import { needRight } from "@server/door/reach";
import { scopeOf } from "@server/door/rights";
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
    right: "member",
    run: (request, { id }) => {
      const { firm, rights } = request;
      // What was handed in for a task is there for all who see the task, also without the client.
      const isOfSeenTask =
        scopeOf(rights, "task:view") && firm.find("taskDocumentRequests", { clientDocumentId: id });
      const document = isOfSeenTask
        ? firm.whole.need("clientDocuments", id)
        : needRight(request, "clients:view", "clientDocuments", id);
      return firm.files.need(document.id);
    },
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
