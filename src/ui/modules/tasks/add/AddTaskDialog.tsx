import { Paperclip } from "lucide-react";
import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";
import {
  deadlineOf,
  dueDateOf,
  formatMonthKey,
  generateSchedule,
  isLatePeriod,
  type Recurrence,
  withDueTimings,
} from "@/rules/services/schedule";
import { selectablePeriods } from "@/rules/tasks/selectablePeriods";
import { useClientServiceEnrollments } from "@/ui/data/clientServiceEnrollments";
import { useClientOptions, useClients } from "@/ui/data/clients";
import { useServiceOptions, useServices } from "@/ui/data/services";
import { useCreateTask, useGenerateTaskForPeriod } from "@/ui/data/tasks";
import { useAssignableIdFilter, useAssignableOptions, useAssignableUsers } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { ComingSoonFields } from "@/ui/kit/fields/ComingSoonFields";
import { FormField } from "@/ui/kit/fields/FormField";
import { MultiSelect } from "@/ui/kit/fields/MultiSelect";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { Icon } from "@/ui/kit/Icon";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { useToday } from "@/ui/kit/useToday";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { valueAt } from "@/ui/records/fieldPaths";
import { fieldsFor, localField } from "@/ui/records/fieldsFor";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { DateField, RecordField, SelectField, TextField } from "@/ui/records/RecordFields";
import type { EntryDialogProps } from "@/ui/records/useEntryDialog";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const ONE_TIME = "One-Time";
const FREQUENCIES = [ONE_TIME, "Monthly", "Quarterly", "Half Yearly", "Yearly"] as const;

const storedFields = fieldsFor<"tasks.create">()({
  clientId: "",
  serviceId: "",
  name: "",
  startDate: "",
  targetDate: "",
  endDate: "",
  assigneeIds: [],
  reviewerIds: [],
});
const taskFields = {
  ...storedFields,
  frequency: localField<(typeof FREQUENCIES)[number]>(ONE_TIME),
  periodKey: localField(""),
};

/** The dates of the service's current period. Dates that the service doesn't define are omitted. */
function getCurrentPeriodDates(service: Recurrence, today: string) {
  const periods = generateSchedule(service, today);
  const period = periods.find(({ isCurrent }) => isCurrent) ?? periods[0] ?? {};
  const { startDate, endDate } = period;
  const targetDate = deadlineOf(period);
  return { ...(startDate && { startDate }), ...(targetDate && { targetDate }), ...(endDate && { endDate }) };
}

interface AddTaskDialogProps extends EntryDialogProps {
  initialClientId?: string;
}

/** Adds a one-time task, or the task for a period of one of the client's recurring services. */
export function AddTaskDialog({ initialClientId, ...dialog }: AddTaskDialogProps) {
  const form = useRecordForm(taskFields, { clientId: initialClientId });
  const { values, set } = form;
  const { clientId, serviceId, frequency, periodKey } = values;
  const isOneTime = frequency === ONE_TIME;
  const today = useToday();

  const clientsQuery = useClients();
  const servicesQuery = useServices();
  const staffQuery = useAssignableUsers();
  const enrollmentsQuery = useClientServiceEnrollments(isOneTime ? undefined : clientId || undefined);
  const failedQueries = [
    { noun: "clients", query: clientsQuery },
    { noun: "services", query: servicesQuery },
    { noun: "staff", query: staffQuery },
    { noun: "the client's services", query: enrollmentsQuery },
  ].filter(({ query }) => query.data === undefined && query.error && !query.isFetching);

  const client = clientsQuery.data?.find(({ id }) => id === clientId);
  const staffOptions = useAssignableOptions();
  const filterAssignableIds = useAssignableIdFilter();
  const serviceOptions = useServiceOptions();
  const matchingEnrollments = withDueTimings(enrollmentsQuery.data ?? [], servicesQuery.data ?? []).filter(
    (enrollment) => enrollment.enabled && enrollment.frequency === frequency,
  );
  const selectedEnrollment = matchingEnrollments.find((enrollment) => enrollment.serviceId === serviceId);
  const periods = selectedEnrollment ? selectablePeriods(selectedEnrollment, today) : [];
  const period = periods.find(({ key }) => key === periodKey);

  function selectService(id: string) {
    const getDates = (id: string) => {
      const service = isOneTime && servicesQuery.data?.find((service) => service.id === id);
      return service ? getCurrentPeriodDates(service, today) : {};
    };
    // Clears the dates that were filled in for the previous service, unless the user has changed them.
    const unchangedDates = Object.entries(getDates(serviceId)).filter(
      ([name, day]) => valueAt(values, name) === day,
    );
    const clearedDates = Object.fromEntries(unchangedDates.map(([name]) => [name, ""]));
    set({ serviceId: id, periodKey: "", ...clearedDates, ...getDates(id) });
  }

  const createTask = useCreateTask();
  const generateTask = useGenerateTaskForPeriod();
  const { save, isSaving } = useSaving(
    () => {
      // Without ids, the server assigns the staff members who are responsible for the client. With an empty list, it
      // would assign nobody.
      const [assigneeIds, reviewerIds] = [values.assigneeIds, values.reviewerIds]
        .map(filterAssignableIds)
        .map((ids) => (ids.length > 0 ? ids : undefined));
      return period
        ? generateTask.mutateAsync({
            clientId,
            serviceId,
            periodKey,
            startDate: period.startDate,
            assigneeIds,
            extraReviewerIds: reviewerIds,
          })
        : createTask.mutateAsync({ ...form.filledValues(storedFields), assigneeIds, reviewerIds });
    },
    {
      successMessage: {
        title: "Task added",
        body: client ? `Task created for ${client.businessName}.` : "Task created.",
      },
      errorTitle: "Could not create task",
      form,
      close: dialog.onClose,
    },
  );

  return (
    <EditDialog
      {...dialog}
      title="Add Task Details"
      width={1120}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={clientId !== "" && (isOneTime ? !!values.name.trim() && values.startDate !== "" : !!period)}
      saveLabel="Submit"
    >
      {failedQueries.length > 0 && (
        <QueryErrorState
          noun={failedQueries.map(({ noun }) => noun).join(", ")}
          error={failedQueries[0].query.error}
          onRetry={() => Promise.all(failedQueries.map(({ query }) => query.refetch()))}
        />
      )}
      <FieldGrid columns={5}>
        <SelectField
          form={form}
          name="clientId"
          label="Client"
          required
          placeholder="Select client"
          options={useClientOptions()}
        />
        <RecordField form={form} name="frequency" label="Frequency">
          {({ value }) => (
            <Select
              value={value}
              onValueChange={(next) =>
                set({ frequency: next as typeof frequency, serviceId: "", periodKey: "" })
              }
              placeholder="Select frequency"
              options={optionsFromNames(FREQUENCIES)}
            />
          )}
        </RecordField>
        <RecordField
          form={form}
          name="serviceId"
          label="Service"
          required={!isOneTime}
          hint={
            !isOneTime && enrollmentsQuery.data && matchingEnrollments.length === 0
              ? `This client has no ${frequency.toLowerCase()} service.`
              : undefined
          }
        >
          {({ value }) => (
            <Select
              value={value}
              onValueChange={selectService}
              placeholder="Select service"
              disabled={!isOneTime && !clientId}
              options={
                isOneTime
                  ? [...(value ? [{ value: "", label: "None" }] : []), ...serviceOptions]
                  : matchingEnrollments.map((service) => ({
                      value: service.serviceId,
                      label: service.serviceName,
                    }))
              }
            />
          )}
        </RecordField>
        {isOneTime ? (
          <TextField form={form} name="name" label="Task Name" required maxLength={200} />
        ) : (
          <SelectField
            form={form}
            name="periodKey"
            label="Select Period"
            required
            placeholder="Select period"
            disabled={!selectedEnrollment}
            options={periods.map(({ key, periodLabel }) => ({ value: key, label: periodLabel }))}
            hint={
              period && isLatePeriod(period, today)
                ? `Late filing — due in ${formatMonthKey(dueDateOf(period) ?? "")}. Assignees and reviewers won't be notified.`
                : undefined
            }
          />
        )}
        <ComingSoonFields>
          <FormField label="Financial Year" required>
            <Select
              value={fyLabel(financialYearOf(today))}
              options={optionsFromNames([fyLabel(financialYearOf(today))])}
            />
          </FormField>
          <FormField label="Department">
            <Select placeholder="Select department" options={[]} />
          </FormField>
        </ComingSoonFields>
        <RecordField form={form} name="assigneeIds" label="Assignee" required>
          {({ value, onChange }) => (
            <MultiSelect
              values={value}
              onValuesChange={onChange}
              placeholder="Select assignees"
              options={staffOptions}
            />
          )}
        </RecordField>
        <RecordField form={form} name="reviewerIds" label="Reviewer">
          {({ value, onChange }) => (
            <MultiSelect
              values={value}
              onValuesChange={onChange}
              placeholder="Select reviewers"
              options={staffOptions}
            />
          )}
        </RecordField>
        <ComingSoonFields>
          <FormField label="Priority">
            <Select value="Medium" options={optionsFromNames(["Medium"])} />
          </FormField>
        </ComingSoonFields>
        {isOneTime && (
          <>
            <DateField form={form} name="startDate" label="Start Date" required />
            <DateField form={form} name="targetDate" label="Target Due Date" />
            <DateField form={form} name="endDate" label="End Date" />
          </>
        )}
      </FieldGrid>
      <UnstoredFields />
    </EditDialog>
  );
}

/** Fields that the server can't store yet. */
const UnstoredFields = () => (
  <>
    <div className="mt-4 mb-3 flex flex-wrap items-center gap-x-6 gap-y-1">
      <ComingSoonFields>
        <div role="radiogroup" aria-label="Billing Type" className="flex items-center gap-4">
          <span className="font-medium text-secondary text-small">Billing Type</span>
          <BillingTypeOption label="Billable" checked />
          <BillingTypeOption label="Non Billable" />
        </div>
        <FormField label="Add to Sprint Planner" isLabelAfter>
          <Checkbox checked={false} onCheckedChange={() => {}} />
        </FormField>
        <FormField label="Create Proforma Invoice for this Task" isLabelAfter>
          <Checkbox checked={false} onCheckedChange={() => {}} />
        </FormField>
      </ComingSoonFields>
    </div>
    <ComingSoonFields>
      <FormField label="Description">
        <Textarea placeholder="Describe the task…" />
      </FormField>
    </ComingSoonFields>
    <Button className="mt-3" onClick={() => showComingSoonToast("Attach file")}>
      <Icon icon={Paperclip} size={14} />
      Attach file
    </Button>
  </>
);

const BillingTypeOption = ({ label, checked = false }: { label: string; checked?: boolean }) => (
  <label className="flex items-center gap-2 text-secondary">
    <input
      type="radio"
      name="billingType"
      className="size-4 appearance-none rounded-full border-[1.5px] border-input bg-card checked:border-5 disabled:cursor-not-allowed disabled:opacity-50"
      defaultChecked={checked}
    />
    {label}
  </label>
);
