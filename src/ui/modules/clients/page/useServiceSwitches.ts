import { useState } from "react";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import { aFewAtATime } from "@/ui/data/aFewAtATime";
import { clientServiceEnrollmentsHttpSource } from "@/ui/data/clientServiceEnrollments";
import { showChangesOnce } from "@/ui/data/liveRefresh";
import { tellFailure } from "@/ui/kit/toastStore";
import { counted } from "@/ui/kit/words";

interface Failure {
  serviceName: string;
  error: unknown;
}

/** As many names as a message has room for. */
const NAMED = 3;

function tellFailures(failures: readonly Failure[]) {
  if (failures.length === 0) return;
  const [{ error }] = failures;
  if (failures.length === 1) return tellFailure("Could not update service", error);
  const names = failures.slice(0, NAMED).map(({ serviceName }) => serviceName);
  const others = failures.length - names.length;
  const which = others > 0 ? `${names.join(", ")} and ${counted(others, "other")}` : names.join(", ");
  const reason = error instanceof Error && error.message;
  tellFailure(
    `Could not update ${counted(failures.length, "service")}`,
    new Error(`${which}: ${reason || "Unknown error."}`),
  );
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
    const idle = services.filter(({ serviceId }) => !moving.has(serviceId));
    setMoving(
      (others) => new Map([...others, ...idle.map(({ serviceId }) => [serviceId, enabled] as const)]),
    );
    const failures: Failure[] = [];
    await showChangesOnce("client-service-enrollments", async () => {
      await aFewAtATime(idle, ({ serviceId, serviceName, frequency, startDay, targetDueDay, endDay, fee }) =>
        clientServiceEnrollmentsHttpSource
          .toggle({
            clientId,
            serviceId,
            enabled,
            frequency,
            startDay,
            targetDueDay,
            endDay,
            fee,
            activeFrom,
          })
          .catch((error) => failures.push({ serviceName, error })),
      );
      tellFailures(failures);
    });
    setMoving((others) => {
      const left = new Map(others);
      for (const { serviceId } of idle) left.delete(serviceId);
      return left;
    });
    return idle.length - failures.length;
  }

  return {
    change,
    /** Where its switch stands: at once where the user has put it. */
    isOn: ({ serviceId, enabled }: ClientServiceEnrollment) => moving.get(serviceId) ?? enabled,
  };
}
