import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { dueDateOf, formatMonthKey, isLatePeriod } from "@/rules/services/schedule";
import { runAndRefreshOnce } from "@/ui/data/api/liveRefresh";
import { generateTaskForPeriod } from "@/ui/data/tasks";
import { useAssignableOptions } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { MultiSelect } from "@/ui/kit/fields/MultiSelect";
import { Icon } from "@/ui/kit/Icon";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useToday } from "@/ui/kit/useToday";
import { useSaving } from "@/ui/records/useSaving";
import type { ClientPeriod, PeriodClient } from "./clientPeriod";

interface TriggerTaskDialogProps extends PeriodClient {
  periods: readonly ClientPeriod[];
  onClose: () => void;
}

const NO_START_DATE = "no start date for this period";

/** Creates the tasks for some periods of a client's services. If tasks couldn't be created, the dialog stays open. */
export function TriggerTaskDialog({ clientId, clientName, periods, onClose }: TriggerTaskDialogProps) {
  const [extraReviewerIds, setExtraReviewerIds] = useState<string[]>([]);
  // While tasks are being created, `periods` gets shorter, because it only has periods without a task.
  const [periodsInCreation, setPeriodsInCreation] = useState<readonly ClientPeriod[]>();

  async function createTasks() {
    const failures: string[] = [];
    await runAndRefreshOnce("tasks", async () => {
      for (const { serviceId, serviceName, periodKey, periodLabel, startDate } of periods) {
        try {
          if (!startDate) throw new Error(NO_START_DATE);
          await generateTaskForPeriod({
            clientId,
            serviceId,
            periodKey,
            startDate,
            extraReviewerIds: extraReviewerIds.length > 0 ? extraReviewerIds : undefined,
          });
        } catch (error) {
          const reason = (error instanceof Error && error.message) || "Unknown error.";
          failures.push(`${serviceName} — ${periodLabel}: ${reason}`);
        }
      }
    });
    return { failures, createdCount: periods.length - failures.length };
  }

  const { save, isSaving } = useSaving(
    () => {
      setPeriodsInCreation(periods);
      return createTasks().finally(() => setPeriodsInCreation(undefined));
    },
    {
      successMessage: ({ createdCount }) =>
        createdCount > 0 && {
          title: createdCount === 1 ? "Task created" : `${createdCount} tasks created`,
          body: clientName,
        },
      errorTitle: "Could not create task",
      close: ({ failures }) => {
        if (failures.length === 0) return onClose();
        useToastStore.getState().push({
          title:
            failures.length === 1 ? "Could not create task" : `${failures.length} tasks could not be created`,
          body: failures.join("\n"),
          tone: "danger",
        });
      },
    },
  );

  const shownPeriods = periodsInCreation ?? periods;
  const isSingle = shownPeriods.length === 1;
  const today = useToday();
  const latePeriods = shownPeriods.filter((period) => isLatePeriod(period, today));

  return (
    <Dialog
      onClose={onClose}
      isSaving={isSaving}
      title={isSingle ? "Trigger task" : `Trigger ${shownPeriods.length} tasks`}
      subtitle={clientName}
      hasUnsavedInput={extraReviewerIds.length > 0}
      footer={
        <>
          <Button size="sm" disabled={isSaving} onClick={onClose}>
            Cancel
          </Button>
          <Button
            size="sm"
            variant="primary"
            disabled={isSaving || shownPeriods.length === 0}
            onClick={() => save()}
          >
            {isSaving
              ? "Creating…"
              : isSingle
                ? `Create ${latePeriods.length > 0 ? "Late " : ""}Task`
                : `Create ${shownPeriods.length} Tasks`}
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        {latePeriods.length > 0 && (
          <div className="flex gap-2.5 rounded-control border border-warning-tint bg-warning-tint px-3 py-2 text-warning">
            <Icon icon={TriangleAlert} size={16} />
            <div className="min-w-0">
              <p className="font-semibold">
                {isSingle
                  ? `Late filing — this was due in ${formatMonthKey(dueDateOf(latePeriods[0]) ?? "")}`
                  : `${latePeriods.length} of these were due in earlier months`}
              </p>
              <p className="text-small">
                The task is created for record keeping only. Assignees and reviewers won't be notified, and it
                won't appear in chat reminders.
              </p>
            </div>
          </div>
        )}
        <ul className="rounded-control border border-faint">
          {shownPeriods.map(({ serviceId, serviceName, periodKey, periodLabel }) => (
            <li
              key={`${serviceId} ${periodKey}`}
              className="flex justify-between gap-4 border-faintest px-3 py-1.5 not-last:border-b"
            >
              <span className="truncate font-medium text-primary">{serviceName}</span>
              <span className="shrink-0 text-subtle">{periodLabel}</span>
            </li>
          ))}
        </ul>
        <p className="text-faint text-small">
          Assignees and reviewer are taken from this client's Assignee tab, as usual.
        </p>
        <FormField label="Extra reviewers (optional)">
          <MultiSelect
            placeholder="Add reviewers from the firm"
            values={extraReviewerIds}
            onValuesChange={setExtraReviewerIds}
            options={useAssignableOptions()}
            disabled={isSaving}
          />
        </FormField>
      </div>
    </Dialog>
  );
}
