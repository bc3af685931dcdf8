import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import type { Client } from "@/contract/clients";
import type { RendererInput } from "@/contract/registry";
import { toLocalDay } from "@/ui/kit/dates";
import { OPTIONS_NOT_LOADED, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { compareNames } from "@/ui/kit/text";
import { missingRightMessage } from "./api/ApiError";
import { callApi } from "./api/callApi";
import { succeedIfDeleted } from "./api/deletion";
import { fetchAllPages, fullListQuery } from "./api/fullListQuery";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

export interface ClientRecord extends Client {
  /** The local date of `createdAt`. */
  creationDate: string;
}

const toRecord = (client: Client): ClientRecord => ({
  ...client,
  creationDate: toLocalDay(client.createdAt),
});

export const clientsHttpSource = {
  listClients: async () =>
    (await fetchAllPages((pageInput) => callApi("clients.list", pageInput)))
      .map(toRecord)
      .sort((one, other) => compareNames(one.businessName, other.businessName)),
  getClient: async (id: string) => toRecord(await callApi("clients.get", { id })),
  updateClient: async (input: RendererInput<"clients.update">) =>
    toRecord(await callApi("clients.update", input)),
  deleteClient: (id: string) => succeedIfDeleted(id, callApi("clients.delete", { id })),
};

export const clientsQuery = fullListQuery(["clients", "list"], async () => ({
  items: await clientsHttpSource.listClients(),
}));

/** All clients of the firm, sorted by business name. */
export const useClients = () => useQuery(clientsQuery);

const toOptions = (clients: ClientRecord[]): SelectOption[] =>
  clients.map(({ id, businessName, clientCode }, at) => {
    // The clients are sorted by name, so another client with the same name is next to this one.
    const hasNamesake = [clients[at - 1], clients[at + 1]].some(
      (other) => other?.businessName === businessName,
    );
    return { value: id, label: hasNamesake ? `${businessName} · ${clientCode}` : businessName };
  });

/** The options of a client select. If the user may not see clients, the only option names the missing right. */
export function useClientOptions(): readonly SelectOption[] {
  const { data, error } = useQuery({ ...clientsQuery, select: toOptions });
  const refusal = missingRightMessage(error);
  const refused = useMemo(() => refusal && [{ value: "refused", label: refusal, disabled: true }], [refusal]);
  return data ?? (refused || OPTIONS_NOT_LOADED);
}

const namesById = (clients: ClientRecord[]): ReadonlyMap<string, string> =>
  new Map(clients.map(({ id, businessName }) => [id, businessName]));
/** The clients' business names by id, without deleted clients. */
export const useClientNames = () => useQuery({ ...clientsQuery, select: namesById }).data;

export const useClientDetail = (clientId?: string) =>
  useQueryById(["clients", "detail"], clientsHttpSource.getClient, clientId, clientsQuery);

interface LedgerFilter {
  /** The year in which the financial year starts. */
  fy: number;
  /** Defaults to all billing organisations. */
  billingOrgId?: string;
}

/** A client's invoices and payments in a financial year, with the balance after each of them. */
export const useClientLedger = (clientId: string, filter: LedgerFilter) =>
  useQuery({
    queryKey: ["clients", "ledger", clientId, filter],
    queryFn: async () => (await callApi("clients.getLedger", { id: clientId, ...filter })).items,
  });

export const useCreateClient = () =>
  useApiMutation("clients.create", async (send, client: RendererInput<"clients.create">) =>
    toRecord(await send(client)),
  );
export const useUpdateClient = () =>
  useApiMutation("clients.update", async (send, changes: RendererInput<"clients.update">) =>
    toRecord(await send(changes)),
  );
export const useDeleteClient = () => useApiMutation("clients.delete", sendId);
export const useImportClients = () =>
  useApiMutation("clients.import", (send, rows: RendererInput<"clients.import">["rows"]) => send({ rows }));
