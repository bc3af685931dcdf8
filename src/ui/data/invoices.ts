import { useQueries, useQuery } from "@tanstack/react-query";
import type { Invoice } from "@/contract/invoices";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { joinedLists } from "./engine/joinedLists";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";
import { wholeList } from "./engine/wholeList";

export const invoicesQuery = (query: PageInput<"invoices.list"> = {}) =>
  wholeList(["invoices", "list", query], async () => (await callApi("invoices.list", query)).items);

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

export const useCreateInvoice = () =>
  useChange((input: PageInput<"invoices.create">) => callApi("invoices.create", input), "invoices");
export const useUpdateInvoice = () =>
  useChange((changes: PageInput<"invoices.update">) => callApi("invoices.update", changes), "invoices");

type NewLine = PageInput<"invoices.create">["lineItems"][number];

/** Adds a line to a draft. An update takes all lines, so they are read right before: a colleague may have added one. */
export const useAddInvoiceLine = () =>
  useChange(async ({ invoiceId, line }: { invoiceId: string; line: NewLine }) => {
    const { documentNumber, status, lineItems } = await getInvoice(invoiceId);
    if (status !== "draft") throw new Error(`${documentNumber} is no draft any more. Choose another one.`);
    return callApi("invoices.update", { id: invoiceId, lineItems: [...lineItems, line] });
  }, "invoices");
export const useDeleteInvoice = () =>
  useChange((id: string) => callApi("invoices.delete", { id }), "invoices");
export const useConvertProformaToInvoice = () =>
  useChange((id: string) => callApi("invoices.convertToInvoice", { id }), "invoices");
export const useSendInvoiceEmail = () =>
  useChange((mail: PageInput<"invoices.sendEmail">) => callApi("invoices.sendEmail", mail), "invoices");

/** Drawn anew each time, and never kept. */
export const downloadInvoicePdf = (id: string) => callApi("invoices.downloadPdf", { id });
