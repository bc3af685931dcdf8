import { useState } from "react";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import { clientServiceEnrollmentsHttpSource } from "@/ui/data/clientServiceEnrollments";
import { aFewAtATime } from "@/ui/data/engine/aFewAtATime";
import { showChangesOnce } from "@/ui/data/engine/liveRefresh";
import { inOrder } from "@/ui/data/engine/underWay";
import { tellFailure } from "@/ui/kit/overlays/toastStore";
import { counted } from "@/ui/kit/words";

interface Failure {
  serviceId: string;
  serviceName: string;
  error: unknown;
}

/** As many names as a message has room for. */
const NAMED = 3;

/** One message for all. It names them unless the user has changed a single service. */
function tellFailures(failures: readonly Failure[], asked: number) {
  if (failures.length === 0) return;
  const [{ error }] = failures;
  const title = `Could not update ${failures.length > 1 ? counted(failures.length, "service") : "service"}`;
  if (asked === 1) return tellFailure(title, error);
  const names = failures.slice(0, NAMED).map(({ serviceName }) => serviceName);
  const others = failures.length - names.length;
  const which = names.join(", ") + (others > 0 ? ` and ${counted(others, "other")}` : "");
  const reason = (error instanceof Error && error.message) || "Unknown error.";
  tellFailure(title, new Error(`${which}: ${reason}`));
}

/** Switches services on and off for a client, one or thousands at a time. */
export function useServiceSwitches(clientId: string) {
  const [moving, setMoving] = useState<ReadonlyMap<string, boolean>>(new Map());

  /** Resolves to how many were changed, once the list shows it. Without a month the server chooses. */
  async function change(
    services: readonly ClientServiceEnrollment[],
    enabled: boolean,
    activeFrom?: string,
  ): Promise<number> {
    setMoving(
      (others) => new Map([...others, ...services.map(({ serviceId }) => [serviceId, enabled] as const)]),
    );
    const failures: Failure[] = [];
    await showChangesOnce("client-service-enrollments", async () => {
      // No terms: somebody may have changed the service since they were shown, and they would become the client's own.
      await aFewAtATime(services, ({ serviceId, serviceName }) =>
        inOrder(`service ${clientId} ${serviceId}`, () =>
          clientServiceEnrollmentsHttpSource.toggle({ clientId, serviceId, enabled, activeFrom }),
        ).catch((error) => failures.push({ serviceId, serviceName, error })),
      );
      tellFailures(failures, services.length);
    });
    setMoving((others) => {
      const left = new Map(others);
      // He may have pressed again since.
      for (const { serviceId } of services) if (left.get(serviceId) === enabled) left.delete(serviceId);
      return left;
    });
    return services.length - failures.length;
  }

  return {
    change,
    /** Where its switch stands: at once where the user has put it. */
    isOn: ({ serviceId, enabled }: ClientServiceEnrollment) => moving.get(serviceId) ?? enabled,
  };
}
