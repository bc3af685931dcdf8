import { defineHandlers } from "@server/api/defineHandlers";
import { getWithRightOrThrow } from "@server/api/recordAccess";
import { getGrantedScope } from "@server/api/rights";
import type { clientDocumentOperations } from "@/contract/clientDocuments";

/** Files that the firm shares with a client, or that the client's contacts upload. */
export const clientDocuments = defineHandlers<typeof clientDocumentOperations>({
  "clientDocuments.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => {
      firm.getOrThrow("clients", clientId);
      return { items: firm.list("clientDocuments", { clientId }) };
    },
  },
  "clientDocuments.upload": {
    right: "clients:edit",
    run: ({ firm }, { clientId, ...file }) =>
      firm.runInTransaction(() => firm.add("clientDocuments", { ...firm.files.save(file), clientId })),
  },
  "clientDocuments.get": {
    right: "anyStaff",
    run: (request, { id }) => {
      const { firm, rights } = request;
      // Users who can see a task can also read the documents that were uploaded for it, even without access to the
      // client.
      const isForVisibleTask =
        getGrantedScope(rights, "task:view") && firm.find("taskDocumentRequests", { clientDocumentId: id });
      const document = isForVisibleTask
        ? firm.unrestricted.getOrThrow("clientDocuments", id)
        : getWithRightOrThrow(request, "clients:view", "clientDocuments", id);
      return firm.files.getOrThrow(document.id);
    },
  },
  "clientDocuments.delete": {
    right: "clients:edit",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        firm.files.delete(firm.remove("clientDocuments", id).id);
        return {};
      }),
  },
});
