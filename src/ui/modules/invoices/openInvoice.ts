import type { Invoice } from "@/contract/invoices";
import { useShellStore } from "@/ui/navigation/shellStore";

/** Opens the page of a proforma or tax invoice. */
export const openInvoice = ({ id, documentNumber }: Pick<Invoice, "id" | "documentNumber">) =>
  useShellStore.getState().openView({ kind: "invoiceDoc", invoiceId: id }, documentNumber);
