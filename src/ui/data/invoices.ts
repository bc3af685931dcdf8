import { useQueries, useQuery } from "@tanstack/react-query";
import { useState } from "react";
import type { Invoice } from "@/contract/invoices";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { joinedLists } from "./engine/joinedLists";
import { onNewest } from "./engine/underWay";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";
import { wholeList } from "./engine/wholeList";

export const invoicesQuery = (query: PageInput<"invoices.list"> = {}) =>
  wholeList(["invoices", "list", query], (held) => callApi("invoices.list", query, held));

/** Proformas and tax invoices, newest first: all of them, or those of one kind, client, organisation or status. */
export const useInvoices = (query?: PageInput<"invoices.list">) => useQuery(invoicesQuery(query));

/** The documents of several clients, client by client. */
export const useInvoicesForClients = (clientIds: readonly string[]) =>
  useQueries({
    queries: clientIds.map((clientId) => invoicesQuery({ clientId })),
    combine: joinedLists<Invoice>,
  });

export const getInvoice = (id: string) => callApi("invoices.get", { id });

export const useInvoice = (invoiceId?: string) => useById(["invoices", "detail"], getInvoice, invoiceId);

export const useCreateInvoice = () => useChange("invoices.create");
export const useUpdateInvoice = () => useChange("invoices.update");

type NewLine = PageInput<"invoices.create">["lineItems"][number];

/** Adds a line to a draft. An update takes all lines: also those that a colleague adds at the same moment. */
export function useAddInvoiceLine() {
  /** The lines that each draft had before the first try. */
  const [before] = useState(() => new Map<string, ReadonlySet<string>>());
  return useChange(
    "invoices.update",
    async (send, { invoiceId, line }: { invoiceId: string; line: NewLine }) => {
      const read = () => getInvoice(invoiceId);
      return onNewest<Invoice, Invoice>(await read(), read, async (invoice) => {
        const { documentNumber, status, lineItems } = invoice;
        if (status !== "draft")
          throw new Error(`${documentNumber} is no draft any more. Choose another one.`);
        const known = before.get(invoiceId) ?? new Set(lineItems.map(({ id }) => id));
        before.set(invoiceId, known);
        // It came with an earlier try, whose answer got lost.
        const isThere = lineItems.some(
          (other) =>
            !known.has(other.id) &&
            Object.entries(line).every(([field, value]) => value === other[field as keyof NewLine]),
        );
        if (isThere) return invoice;
        return send({ id: invoiceId, lineItems: [...lineItems, line], madeOf: { lineItems } });
      });
    },
  );
}
export const useDeleteInvoice = () => useChange("invoices.delete", byId);
export const useConvertProformaToInvoice = () =>
  useChange("invoices.convertToInvoice", (send, id: string) => send({ id }));
export const useSendInvoiceEmail = () => useChange("invoices.sendEmail");

/** Drawn anew each time, and never kept. */
export const downloadInvoicePdf = (id: string) => callApi("invoices.downloadPdf", { id });
export const tellInvoicePdfSaved = (id: string) => callApi("invoices.downloadPdf", { id, isSaved: true });
