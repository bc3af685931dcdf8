import type { Task } from "@/contract/tasks";
import { useShellStore } from "@/ui/navigation/shellStore";

/** Opens the invoice editor with the task's client and a line for the task. */
export const openNewInvoiceForTask = ({ id, clientId, name }: Task) =>
  useShellStore
    .getState()
    .openView(
      { kind: "invoiceAdd", documentType: "invoice", initialClientId: clientId, initialTaskId: id },
      `Invoice for ${name}`,
    );
