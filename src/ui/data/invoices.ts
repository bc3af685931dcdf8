import { useQueries, useQuery } from "@tanstack/react-query";
import { useState } from "react";
import type { Invoice } from "@/contract/invoices";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { combineLists } from "./api/combineLists";
import { fullListQuery } from "./api/fullListQuery";
import { retryOnConflict } from "./api/runningChanges";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

export const invoicesQuery = (query: RendererInput<"invoices.list"> = {}) =>
  fullListQuery(["invoices", "list", query], (options) => callApi("invoices.list", query, options));

/** Proformas and tax invoices, newest first. Without a query, all of them are returned. */
export const useInvoices = (query?: RendererInput<"invoices.list">) => useQuery(invoicesQuery(query));

/** The invoices and proformas of several clients, in the order of `clientIds`. */
export const useInvoicesForClients = (clientIds: readonly string[]) =>
  useQueries({
    queries: clientIds.map((clientId) => invoicesQuery({ clientId })),
    combine: combineLists<Invoice>,
  });

export const getInvoice = (id: string) => callApi("invoices.get", { id });

export const useInvoice = (invoiceId?: string) => useQueryById(["invoices", "detail"], getInvoice, invoiceId);

export const useCreateInvoice = () => useApiMutation("invoices.create");
export const useUpdateInvoice = () => useApiMutation("invoices.update");

type NewLine = RendererInput<"invoices.create">["lineItems"][number];

/**
 * Adds a line to a draft. An update replaces all lines, so it is repeated if another user adds a line at the same
 * time.
 */
export function useAddInvoiceLine() {
  /** The ids of the lines that each draft had before the first attempt, by invoice id. */
  const [lineIdsBefore] = useState(() => new Map<string, ReadonlySet<string>>());
  return useApiMutation(
    "invoices.update",
    async (send, { invoiceId, line }: { invoiceId: string; line: NewLine }) => {
      const readInvoice = () => getInvoice(invoiceId);
      return retryOnConflict<Invoice, Invoice>(await readInvoice(), readInvoice, async (invoice) => {
        const { documentNumber, status, lineItems } = invoice;
        if (status !== "draft")
          throw new Error(`${documentNumber} isn't a draft any more. Choose another one.`);
        const oldLineIds = lineIdsBefore.get(invoiceId) ?? new Set(lineItems.map(({ id }) => id));
        lineIdsBefore.set(invoiceId, oldLineIds);
        // An earlier attempt has added the line, but its answer was lost.
        const isAlreadyAdded = lineItems.some(
          (other) =>
            !oldLineIds.has(other.id) &&
            Object.entries(line).every(([field, value]) => value === other[field as keyof NewLine]),
        );
        if (isAlreadyAdded) return invoice;
        return send({ id: invoiceId, lineItems: [...lineItems, line], madeOf: { lineItems } });
      });
    },
  );
}
export const useDeleteInvoice = () => useApiMutation("invoices.delete", sendId);
export const useConvertProformaToInvoice = () =>
  useApiMutation("invoices.convertToInvoice", (send, id: string) => send({ id }));
export const useSendInvoiceEmail = () => useApiMutation("invoices.sendEmail");

/** The server creates the PDF for each download, and doesn't store it. */
export const downloadInvoicePdf = (id: string) => callApi("invoices.downloadPdf", { id });
export const logInvoicePdfSaved = (id: string) => callApi("invoices.downloadPdf", { id, isSaved: true });
