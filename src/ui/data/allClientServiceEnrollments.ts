import { type QueryClient, queryOptions, useQuery } from "@tanstack/react-query";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import type { Service } from "@/contract/services";
import { forEachConcurrently } from "./api/forEachConcurrently";
import { clientServiceEnrollmentsHttpSource } from "./clientServiceEnrollments";
import { type ClientRecord, clientsQuery } from "./clients";
import { servicesQuery } from "./services";

// The server lists the services of one client at a time. A firm may have thousands of clients, so a change to one
// client must not reload all of them.

interface ClientEnrollments {
  /** The client's `updatedAt` when the services were loaded. It also changes with the client's services. */
  clientUpdatedAt: string;
  enabled: ClientServiceEnrollment[];
}

interface AllEnrollments {
  /** The keys are client ids. */
  byClientId: ReadonlyMap<string, ClientEnrollments>;
  /** The service catalogue at the time of loading. */
  services: readonly Service[];
  /** The errors of clients whose services couldn't be loaded, by client id. */
  failures: ReadonlyMap<string, unknown>;
}

const PROGRESS_INTERVAL_MS = 1000;
const QUERY_KEY = ["clientServiceEnrollments", "of all clients"] as const;

/**
 * Returns the list with all changes so far. A running load may have started before the latest change, so it has to
 * finish first, and a stale list is loaded again.
 */
async function fetchLatestList<Item>(
  cache: QueryClient,
  list: Parameters<typeof cache.fetchQuery<Item[]>>[0],
): Promise<Item[]> {
  const running = cache.getQueryCache().find({ queryKey: list.queryKey, fetchStatus: "fetching" });
  await running?.fetch().catch(() => {});
  return cache.fetchQuery(list);
}

/** Returns the enrollments that are still valid: neither the client nor any of its services has changed since. */
function findUnchanged(
  previous: AllEnrollments | undefined,
  clients: readonly ClientRecord[],
  services: readonly Service[],
): Map<string, ClientEnrollments> {
  const currentServices = new Set(services);
  const changedServiceIds = new Set(
    previous?.services.filter((service) => !currentServices.has(service)).map(({ id }) => id),
  );
  return new Map(
    clients.flatMap(({ id, updatedAt }) => {
      const before = previous?.byClientId.get(id);
      const isUnchanged =
        before?.clientUpdatedAt === updatedAt &&
        !before.enabled.some(({ serviceId }) => changedServiceIds.has(serviceId));
      return before && isUnchanged ? [[id, before] as const] : [];
    }),
  );
}

async function loadAllEnrollments(cache: QueryClient): Promise<AllEnrollments> {
  const [clients, services] = await Promise.all([
    fetchLatestList(cache, clientsQuery),
    fetchLatestList(cache, servicesQuery),
  ]);
  const previous = cache.getQueryData<AllEnrollments>(QUERY_KEY);
  const results = findUnchanged(previous, clients, services);
  if (
    previous?.services === services &&
    results.size === clients.length &&
    results.size === previous.byClientId.size
  ) {
    return previous;
  }
  const failures = new Map<string, unknown>();
  const clientsToLoad = clients.filter(({ id }) => !results.has(id));
  let shownAt = performance.now();
  await forEachConcurrently(clientsToLoad, async ({ id, updatedAt }) => {
    try {
      const enrollments = await clientServiceEnrollmentsHttpSource.list(id);
      // Lets the client's own page show its services without loading them again.
      cache.setQueryData(["clientServiceEnrollments", id], enrollments);
      results.set(id, { clientUpdatedAt: updatedAt, enabled: enrollments.filter(({ enabled }) => enabled) });
    } catch (error) {
      failures.set(id, error);
      const before = previous?.byClientId.get(id);
      // Keeps the earlier services. The empty timestamp makes the next load try again.
      if (before) results.set(id, { ...before, clientUpdatedAt: "" });
    }
    // Loading thousands of clients takes several seconds. The first time, partial results are shown in between.
    if (previous || performance.now() < shownAt + PROGRESS_INTERVAL_MS) return;
    shownAt = performance.now();
    cache.setQueryData<AllEnrollments>(QUERY_KEY, {
      byClientId: new Map(results),
      services,
      failures: new Map(failures),
    });
  });
  return { byClientId: results, services, failures };
}

const allEnrollmentsQuery = queryOptions({
  queryKey: QUERY_KEY,
  queryFn: ({ client }) => loadAllEnrollments(client),
  structuralSharing: false,
  gcTime: Number.POSITIVE_INFINITY,
});

/** The services that each client uses. `failures` lists the clients whose services couldn't be loaded. */
export const useAllClientServiceEnrollments = () => useQuery(allEnrollmentsQuery);
