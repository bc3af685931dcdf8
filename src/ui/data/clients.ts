import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import type { Client } from "@/contract/clients";
import type { PageInput } from "@/contract/registry";
import { localDayOf } from "@/ui/kit/dates";
import { NO_OPTIONS, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { compareNames } from "@/ui/kit/words";
import { missingRight } from "./engine/ApiError";
import { callApi } from "./engine/callApi";
import { untilDeleted } from "./engine/deletion";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";
import { everyPage, wholeList } from "./engine/wholeList";

export interface ClientRecord extends Client {
  /** The day on which the firm took the client in. */
  creationDate: string;
}

const toRecord = (client: Client): ClientRecord => ({
  ...client,
  creationDate: localDayOf(client.createdAt),
});

export const clientsHttpSource = {
  listClients: async () =>
    (await everyPage((place) => callApi("clients.list", place)))
      .map(toRecord)
      .sort((one, other) => compareNames(one.businessName, other.businessName)),
  getClient: async (id: string) => toRecord(await callApi("clients.get", { id })),
  updateClient: async (input: PageInput<"clients.update">) =>
    toRecord(await callApi("clients.update", input)),
  deleteClient: (id: string) => untilDeleted(id, callApi("clients.delete", { id })),
};

export const clientsQuery = wholeList(["clients", "list"], async () => ({
  items: await clientsHttpSource.listClients(),
}));

/** Every client of the firm, by business name. */
export const useClients = () => useQuery(clientsQuery);

const asOptions = (clients: ClientRecord[]): SelectOption[] =>
  clients.map(({ id, businessName, clientCode }, at) => {
    // They are in order: who has the same name stands beside him.
    const isShared = [clients[at - 1], clients[at + 1]].some((other) => other?.businessName === businessName);
    return { value: id, label: isShared ? `${businessName} · ${clientCode}` : businessName };
  });

/** To choose one of them. Whoever may not reads which right he lacks. */
export function useClientOptions(): readonly SelectOption[] {
  const { data, error } = useQuery({ ...clientsQuery, select: asOptions });
  const refusal = missingRight(error);
  const refused = useMemo(() => refusal && [{ value: "refused", label: refusal, disabled: true }], [refusal]);
  return data ?? (refused || NO_OPTIONS);
}

const namesById = (clients: ClientRecord[]): ReadonlyMap<string, string> =>
  new Map(clients.map(({ id, businessName }) => [id, businessName]));
/** What they are called, by their ids. A deleted one isn't among them. */
export const useClientNames = () => useQuery({ ...clientsQuery, select: namesById }).data;

export const useClientDetail = (clientId?: string) =>
  useById(["clients", "detail"], clientsHttpSource.getClient, clientId, clientsQuery);

interface LedgerPart {
  /** The financial year by its first year. */
  fy: number;
  /** None for all of them together. */
  billingOrgId?: string;
}

/** What a client was billed and has paid in a year, with what he owed after each of it. */
export const useClientLedger = (clientId: string, part: LedgerPart) =>
  useQuery({
    queryKey: ["clients", "ledger", clientId, part],
    queryFn: async () => (await callApi("clients.getLedger", { id: clientId, ...part })).items,
  });

export const useCreateClient = () =>
  useChange("clients.create", async (send, client: PageInput<"clients.create">) =>
    toRecord(await send(client)),
  );
export const useUpdateClient = () =>
  useChange("clients.update", async (send, changes: PageInput<"clients.update">) =>
    toRecord(await send(changes)),
  );
export const useDeleteClient = () => useChange("clients.delete", byId);
export const useImportClients = () =>
  useChange("clients.import", (send, rows: PageInput<"clients.import">["rows"]) => send({ rows }));
