import { useState } from "react";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import { forEachConcurrently } from "@/ui/data/api/forEachConcurrently";
import { runAndRefreshOnce } from "@/ui/data/api/liveRefresh";
import { runInSequence } from "@/ui/data/api/runningChanges";
import { clientServiceEnrollmentsHttpSource } from "@/ui/data/clientServiceEnrollments";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";

/** Switches services on and off for a client, one or thousands at a time. */
export function useServiceSwitches(clientId: string) {
  const [moving, setMoving] = useState<ReadonlyMap<string, boolean>>(new Map());

  /**
   * Resolves to how many were changed, once the list shows it. Without a month the server chooses. If another user has
   * changed the month `startRead` since, the server refuses.
   */
  async function change(
    services: readonly ClientServiceEnrollment[],
    enabled: boolean,
    activeFrom?: string,
    startRead?: string,
  ): Promise<number> {
    setMoving(
      (others) => new Map([...others, ...services.map(({ serviceId }) => [serviceId, enabled] as const)]),
    );
    let changed = services.length;
    const told = new Set<string>();
    await runAndRefreshOnce("client-service-enrollments", () =>
      // No terms: somebody may have changed the service since they were shown, and they would become the client's own.
      forEachConcurrently(services, ({ serviceId }) =>
        runInSequence(`service ${clientId} ${serviceId}`, () =>
          clientServiceEnrollmentsHttpSource.toggle({
            clientId,
            serviceId,
            enabled,
            activeFrom,
            madeOf: startRead ? { activeFrom: startRead } : undefined,
          }),
        ).catch((error) => {
          changed -= 1;
          // Thousands may fail for one reason.
          if (!told.has(String(error))) showErrorToast("Could not update service", error);
          told.add(String(error));
        }),
      ),
    );
    setMoving((others) => {
      const left = new Map(others);
      // He may have pressed again since.
      for (const { serviceId } of services) if (left.get(serviceId) === enabled) left.delete(serviceId);
      return left;
    });
    return changed;
  }

  return {
    change,
    /** Where its switch stands: at once where the user has put it. */
    isOn: ({ serviceId, enabled }: ClientServiceEnrollment) => moving.get(serviceId) ?? enabled,
  };
}
