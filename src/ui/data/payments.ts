import { useQuery } from "@tanstack/react-query";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { fullListQuery } from "./api/fullListQuery";
import { sendId, useApiMutation } from "./api/useApiMutation";

/** Receipts, newest first. Without a query, all of them are returned. */
export const usePayments = (query: RendererInput<"payments.list"> = {}) =>
  useQuery(fullListQuery(["payments", "list", query], (options) => callApi("payments.list", query, options)));

/** A client's unpaid invoices from one billing organisation, or from all. */
export const usePendingInvoicesForPayment = (clientId: string, billingOrgId?: string) =>
  useQuery({
    queryKey: ["payments", "pendingInvoices", { clientId, billingOrgId }],
    queryFn: async () => (await callApi("payments.pendingInvoices", { clientId, billingOrgId })).items,
    enabled: clientId !== "",
  });

export const useRecordPayment = () => useApiMutation("payments.record");
export const useDeletePayment = () => useApiMutation("payments.delete", sendId);
