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
import { ClientPeriodsCard, useRecurringClientServices } from "./ClientPeriodsCard";

/** The status of the client's recurring work for each period, and a button that creates the tasks for this month. */
export function RecurringTab({ clientId, clientName }: PeriodClient) {
  const recurringServices = useRecurringClientServices(clientId);
  const { enrollments, findTask } = recurringServices;
  const [openedPeriod, setOpenedPeriod] = useState<ClientPeriod>();
  const [isTriggering, setIsTriggering] = useState(false);

  const today = useToday();
  const periodsToTrigger = buildCadenceData(enrollments, financialYearOf(today), "all").rows.flatMap(
    (service) =>
      periodsDueThisMonth(service, today)
        .filter(({ key }) => !findTask(service.serviceId, key))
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
        recurringServices={recurringServices}
        icon={Repeat}
        title="Recurring Services"
        rowHeading="Service"
        frequencyTone="info"
        noun="recurring services"
        emptyText={{
          title: "No recurring services",
          description: "Enable recurring services for this client to see their schedule here.",
        }}
        getState={workState}
        onOpen={setOpenedPeriod}
        actions={
          // The title is on a span, because a disabled button doesn't show a title.
          <span
            title={periodsToTrigger.length > 0 ? undefined : "Every period due this month already has a task"}
          >
            <Button
              variant="primary"
              disabled={periodsToTrigger.length === 0}
              onClick={() => setIsTriggering(true)}
            >
              Trigger all due this month{periodsToTrigger.length > 0 && ` (${periodsToTrigger.length})`}
            </Button>
          </span>
        }
      />
      {openedPeriod && (
        <CompliancePeriodDialog
          clientId={clientId}
          clientName={clientName}
          period={openedPeriod}
          task={findTask(openedPeriod.serviceId, openedPeriod.periodKey)}
          onClose={() => setOpenedPeriod(undefined)}
        />
      )}
      {isTriggering && (
        <TriggerTaskDialog
          clientId={clientId}
          clientName={clientName}
          periods={periodsToTrigger}
          onClose={() => setIsTriggering(false)}
        />
      )}
    </>
  );
}
