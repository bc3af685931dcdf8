import { type QueryClient, queryOptions, useQuery } from "@tanstack/react-query";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import type { Service } from "@/contract/services";
import { clientServiceEnrollmentsHttpSource } from "./clientServiceEnrollments";
import { type ClientRecord, clientsQuery } from "./clients";
import { aFewAtATime } from "./engine/aFewAtATime";
import { servicesQuery } from "./services";

// The server tells of one client's services at a time. There may be thousands of clients, and a change to one of them
// must not load them all again.

interface TakenByClient {
  /** When something of the client, his services included, last changed before they were read. */
  asOf: string;
  taken: ClientServiceEnrollment[];
}

interface TakenByAll {
  /** By the client's id. */
  clients: ReadonlyMap<string, TakenByClient>;
  /** The catalogue that they were read from. */
  services: readonly Service[];
  /** The clients whose services couldn't be read, with the reason. */
  failures: ReadonlyMap<string, unknown>;
}

const SHOWN_EACH_MS = 1000;
const KEY = ["clientServiceEnrollments", "of all clients"] as const;

/** A list that holds every change known by now. The load that is running may not, but the next one does. */
async function upToDate<Item>(
  cache: QueryClient,
  list: Parameters<typeof cache.fetchQuery<Item[]>>[0],
): Promise<Item[]> {
  const running = cache.getQueryCache().find({ queryKey: list.queryKey, fetchStatus: "fetching" });
  await running?.fetch().catch(() => {});
  return cache.fetchQuery(list);
}

/** What was read before and can't have changed since. */
function stillTrue(
  known: TakenByAll | undefined,
  clients: readonly ClientRecord[],
  services: readonly Service[],
): Map<string, TakenByClient> {
  const same = new Set(services);
  const changed = new Set(known?.services.filter((service) => !same.has(service)).map(({ id }) => id));
  return new Map(
    clients.flatMap(({ id, updatedAt }) => {
      const before = known?.clients.get(id);
      const holds =
        before?.asOf === updatedAt && !before.taken.some(({ serviceId }) => changed.has(serviceId));
      return before && holds ? [[id, before] as const] : [];
    }),
  );
}

async function read(cache: QueryClient): Promise<TakenByAll> {
  const [clients, services] = await Promise.all([
    upToDate(cache, clientsQuery),
    upToDate(cache, servicesQuery),
  ]);
  const known = cache.getQueryData<TakenByAll>(KEY);
  const found = stillTrue(known, clients, services);
  if (known?.services === services && found.size === clients.length && found.size === known.clients.size) {
    return known;
  }
  const failures = new Map<string, unknown>();
  const waiting = clients.filter(({ id }) => !found.has(id));
  let shownAt = performance.now();
  await aFewAtATime(waiting, async ({ id, updatedAt }) => {
    try {
      const enrollments = await clientServiceEnrollmentsHttpSource.list(id);
      // The client's own page shows them at once.
      cache.setQueryData(["clientServiceEnrollments", id], enrollments);
      found.set(id, { asOf: updatedAt, taken: enrollments.filter(({ enabled }) => enabled) });
    } catch (error) {
      failures.set(id, error);
      const before = known?.clients.get(id);
      // What was read once stays, and is asked for again.
      if (before) found.set(id, { ...before, asOf: "" });
    }
    // Thousands take some seconds. The first of them show meanwhile.
    if (known || performance.now() < shownAt + SHOWN_EACH_MS) return;
    shownAt = performance.now();
    cache.setQueryData<TakenByAll>(KEY, { clients: new Map(found), services, failures: new Map(failures) });
  });
  return { clients: found, services, failures };
}

const takenByAllQuery = queryOptions({
  queryKey: KEY,
  queryFn: ({ client }) => read(client),
  structuralSharing: false,
  gcTime: Number.POSITIVE_INFINITY,
});

/** The services that each client takes, by the client's id. Those that couldn't be read are counted. */
export const useAllClientServiceEnrollments = () => useQuery(takenByAllQuery);
