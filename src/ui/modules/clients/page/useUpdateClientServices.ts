import { useState } from "react";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import { forEachConcurrently } from "@/ui/data/api/forEachConcurrently";
import { runAndRefreshOnce } from "@/ui/data/api/liveRefresh";
import { runInSequence } from "@/ui/data/api/runningChanges";
import { clientServiceEnrollmentsHttpSource } from "@/ui/data/clientServiceEnrollments";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";

/** Enables and disables a client's services, or changes the first month for which their filings are due. */
export function useUpdateClientServices(clientId: string) {
  /** The new states of services whose change is being saved, by the service's id. */
  const [pendingStates, setPendingStates] = useState<ReadonlyMap<string, boolean>>(new Map());

  /**
   * Returns the number of saved services, after the list was refreshed. Without `activeFrom`, newly enabled services
   * start with the current month. With `originalActiveFrom`, the server refuses the update if another user has changed
   * the month since.
   */
  async function updateServices(
    services: readonly ClientServiceEnrollment[],
    enabled: boolean,
    activeFrom?: string,
    originalActiveFrom?: string,
  ): Promise<number> {
    setPendingStates(
      (others) => new Map([...others, ...services.map(({ serviceId }) => [serviceId, enabled] as const)]),
    );
    let savedCount = services.length;
    const shownErrors = new Set<string>();
    await runAndRefreshOnce("client-service-enrollments", () =>
      // Days and fee aren't sent, because they may be outdated and would be stored as this client's own values.
      forEachConcurrently(services, ({ serviceId }) =>
        runInSequence(`service ${clientId} ${serviceId}`, () =>
          clientServiceEnrollmentsHttpSource.toggle({
            clientId,
            serviceId,
            enabled,
            activeFrom,
            madeOf: originalActiveFrom ? { activeFrom: originalActiveFrom } : undefined,
          }),
        ).catch((error) => {
          savedCount -= 1;
          // Thousands of services may fail for the same reason.
          if (!shownErrors.has(String(error))) showErrorToast("Could not update service", error);
          shownErrors.add(String(error));
        }),
      ),
    );
    setPendingStates((states) => {
      const remaining = new Map(states);
      // The user may have clicked the switch again while the change was being saved.
      for (const { serviceId } of services)
        if (remaining.get(serviceId) === enabled) remaining.delete(serviceId);
      return remaining;
    });
    return savedCount;
  }

  return {
    updateServices,
    isEnabled: ({ serviceId, enabled }: ClientServiceEnrollment) => pendingStates.get(serviceId) ?? enabled,
  };
}
