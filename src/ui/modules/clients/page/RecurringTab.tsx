import { Repeat } from "lucide-react";
import { useState } from "react";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { buildCadenceData, periodColumnLabel, workState } from "@/rules/services/periodMatrix";
import { periodsDueThisMonth } from "@/rules/services/schedule";
import { Button } from "@/ui/kit/Button";
import { useToday } from "@/ui/kit/useToday";
import { CompliancePeriodDialog } from "@/ui/modules/services/periods/CompliancePeriodDialog";
import type { ClientPeriod, PeriodClient } from "@/ui/modules/services/periods/clientPeriod";
import { TriggerTaskDialog } from "@/ui/modules/services/periods/TriggerTaskDialog";
import { ClientPeriodsCard, useClientPeriods } from "./ClientPeriodsCard";

/** How far the work of each period is, and what is to be begun this month. */
export function RecurringTab({ clientId, clientName }: PeriodClient) {
  const periods = useClientPeriods(clientId);
  const { taken, taskOf } = periods;
  const [opened, setOpened] = useState<ClientPeriod>();
  const [isTriggering, setIsTriggering] = useState(false);

  const today = useToday();
  const due = buildCadenceData(taken, financialYearOf(today), "all").rows.flatMap((service) =>
    periodsDueThisMonth(service, today)
      .filter(({ key }) => !taskOf(service.serviceId, key))
      .map((period) => ({
        serviceId: service.serviceId,
        serviceName: service.serviceName,
        periodKey: period.key,
        periodLabel: periodColumnLabel(period),
        startDate: period.startDate,
        targetDate: period.targetDate,
        endDate: period.endDate,
      })),
  );

  return (
    <>
      <ClientPeriodsCard
        periods={periods}
        icon={Repeat}
        title="Recurring Services"
        lead="Service"
        cadenceTone="info"
        what="recurring services"
        empty={{
          title: "No recurring services",
          description: "Enable recurring services for this client to see their schedule here.",
        }}
        stateOf={workState}
        onOpen={setOpened}
        actions={
          // A disabled button has no title of its own.
          <span title={due.length > 0 ? undefined : "Every period due this month already has a task"}>
            <Button variant="primary" disabled={due.length === 0} onClick={() => setIsTriggering(true)}>
              Trigger all due this month{due.length > 0 && ` (${due.length})`}
            </Button>
          </span>
        }
      />
      {opened && (
        <CompliancePeriodDialog
          clientId={clientId}
          clientName={clientName}
          period={opened}
          task={taskOf(opened.serviceId, opened.periodKey)}
          onClose={() => setOpened(undefined)}
        />
      )}
      {isTriggering && (
        <TriggerTaskDialog
          clientId={clientId}
          clientName={clientName}
          periods={due}
          onClose={() => setIsTriggering(false)}
        />
      )}
    </>
  );
}
