import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";
import { wholeList } from "./engine/wholeList";

/** Receipts, newest first: all of them, or those of one client, organisation or invoice. */
export const usePayments = (query: PageInput<"payments.list"> = {}) =>
  useQuery(wholeList(["payments", "list", query], (held) => callApi("payments.list", query, held)));

/** What a client still owes: to one organisation, or to all. */
export const usePendingInvoicesForPayment = (clientId: string, billingOrgId?: string) =>
  useQuery({
    queryKey: ["payments", "pendingInvoices", { clientId, billingOrgId }],
    queryFn: async () => (await callApi("payments.pendingInvoices", { clientId, billingOrgId })).items,
    enabled: clientId !== "",
  });

export const useRecordPayment = () => useChange("payments.record");
export const useDeletePayment = () => useChange("payments.delete", byId);
