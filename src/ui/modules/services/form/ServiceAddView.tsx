import { Briefcase } from "lucide-react";
import type { ReactNode } from "react";
import { serviceDifficulties, serviceFrequencies } from "@/contract/constants/services";
import type { ScheduleOverride, Service } from "@/contract/services";
import { toScheduleOverride } from "@/rules/services/schedule";
import { ApiError } from "@/ui/data/api/ApiError";
import {
  useCreateService,
  useSaveServiceSchedule,
  useServiceDetail,
  useServiceSchedule,
  useUpdateService,
} from "@/ui/data/services";
import { cn } from "@/ui/kit/cn";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { IconTile } from "@/ui/kit/IconTile";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useToday } from "@/ui/kit/useToday";
import { useBack } from "@/ui/navigation/useBack";
import { useTabState } from "@/ui/navigation/useTabState";
import { FieldGrid } from "@/ui/records/FormSection";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { PicklistField } from "@/ui/records/PicklistField";
import { QueryState } from "@/ui/records/QueryState";
import {
  AmountField,
  NumberField,
  RecordField,
  SelectField,
  TextareaField,
  TextField,
} from "@/ui/records/RecordFields";
import { SaveFooter } from "@/ui/records/SaveFooter";
import { usePageForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { ScheduleSection } from "./ScheduleSection";
import { ServiceCategorySelect } from "./ServiceCategorySelect";
import {
  changedServiceFields,
  createPeriods,
  formValuesFromService,
  getEditedOverrides,
  mergeOverrides,
  newServiceInput,
  serviceFormFields,
} from "./serviceForm";

const ONE_TIME = "-";
const FREQUENCIES = [
  { value: ONE_TIME, label: "One-Time" },
  ...optionsFromNames(serviceFrequencies.filter((frequency) => frequency !== ONE_TIME)),
];

/** Adds a service to the catalogue, or edits the service with this id. */
export function ServiceAddView({ serviceId }: { serviceId?: string }) {
  const query = useServiceDetail(serviceId);
  if (!serviceId) return <ServiceForm />;
  return (
    <LoadedRecord query={query} noun="service">
      {(service) => <ServiceForm service={service} />}
    </LoadedRecord>
  );
}

function ServiceForm({ service }: { service?: Service }) {
  const overridesQuery = useServiceSchedule(service?.id);
  const { goBack } = useBack();
  const form = usePageForm(serviceFormFields, service && formValuesFromService(service));
  const { before, values, set } = form;
  const { isRecurring } = values;

  const overrides = mergeOverrides(overridesQuery.data, values.enteredDays);
  const periods = createPeriods(values, overrides, useToday());

  const create = useCreateService().mutateAsync;
  const update = useUpdateService().mutateAsync;
  const saveSchedule = useSaveServiceSchedule().mutateAsync;
  /** The new service after it was stored. If saving its schedule then fails, the next try updates this service. */
  const [createdService, setCreatedService] = useTabState<Service | null>("created", null);
  async function saveService() {
    // `madeOf` is sent without the frequency, because the form has none for a one-time service. If another user has
    // made the service recurring too, `isRecurring` causes a conflict anyway.
    const savedService = service
      ? await form.update(({ madeOf: { frequency: _, ...madeOf } }, { before, values }) =>
          update({ id: service.id, ...changedServiceFields(before, values), madeOf }),
        )
      : createdService
        ? await update({
            id: createdService.id,
            ...changedServiceFields(formValuesFromService(createdService), values),
          })
        : await create(newServiceInput(values));
    if (!service) setCreatedService(savedService);
    await saveEditedDays(savedService.id);
    return savedService;
  }
  /**
   * The days that the form has shown for each period. The server compares them with the stored ones, and refuses to replace
   * the days that another user has saved since.
   */
  const [knownOverrides, setKnownOverrides] = useTabState<readonly ScheduleOverride[]>("daysRead", []);
  const [hasScheduleFailed, setHasScheduleFailed] = useTabState("hasFailed", false);
  const changeSchedule: typeof set = (next) => {
    if (Object.keys(values.enteredDays).length === 0) setKnownOverrides(periods.map(toScheduleOverride));
    set(next);
  };
  async function saveEditedDays(serviceId: string) {
    const editedOverrides = getEditedOverrides(values, periods, overrides);
    if (editedOverrides.length === 0) return;
    try {
      await saveSchedule({
        serviceId,
        overrides: editedOverrides,
        madeOf: service && { overrides: [...knownOverrides] },
      });
    } catch (error) {
      // A conflict error contains the days of another user. Without an answer, this user's days may have been stored.
      const storedOverrides =
        error instanceof ApiError && (error.stored.overrides as ScheduleOverride[] | undefined);
      setKnownOverrides([...knownOverrides, ...(storedOverrides || editedOverrides)]);
      setHasScheduleFailed(true);
      // Loads the other user's days, so that the next save keeps those that this user hasn't edited.
      if (storedOverrides) await overridesQuery.refetch();
      throw error;
    }
  }
  const { save, isSaving } = useSaving(saveService, {
    successMessage: ({ name }) =>
      service
        ? { title: "Service updated", body: `${name} was updated.` }
        : { title: "Service saved", body: `${name} was added to your service catalog.` },
    errorTitle: "Could not save service",
    form,
    close: goBack,
  });
  const hasMissingFields = () =>
    form.hasMissingFields({ name: "Service name", category: "Category" }) ||
    (isRecurring && form.hasMissingFields({ frequency: "Frequency" }, " for a recurring service"));

  return (
    <>
      <DetailHeader
        title={service ? "Edit Service" : "Add New Service"}
        subtitle="Services added here become the master list for recurring tasks and client billing."
        onBack={goBackFromForm}
        leading={<IconTile icon={Briefcase} hue="pink" size={48} />}
      />
      <ScreenBody>
        <div className="grid shrink-0 grid-cols-1 gap-3 min-[1360px]:grid-cols-[minmax(0,1fr)_776px] min-[1360px]:grid-rows-[auto_auto_1fr] min-[1360px]:gap-x-4 min-[1360px]:gap-y-0">
          <EditorSection title="Service details" className="min-[1360px]:rounded-b-none">
            <FieldGrid columns={3}>
              <TextField
                form={form}
                name="name"
                label="Service Name"
                required
                className="col-span-full"
                placeholder="e.g. TDS Payment (Monthly)"
                disabled={!!service}
              />
              <RecordField form={form} name="category" label="Category" required>
                {({ value, onChange }) => (
                  <ServiceCategorySelect value={value} onValueChange={onChange} disabled={!!service} />
                )}
              </RecordField>
              <RecordField form={form} name="frequency" label="Frequency" required>
                {({ value }) => (
                  <Select
                    placeholder="Select frequency"
                    options={FREQUENCIES}
                    value={isRecurring ? value : ONE_TIME}
                    onValueChange={(chosen) =>
                      set(
                        chosen === ONE_TIME
                          ? { isRecurring: false }
                          : { isRecurring: true, frequency: chosen as typeof value },
                      )
                    }
                    // A stored service keeps its frequency, unless it was a one-time service and becomes recurring.
                    disabled={!!service && !(isRecurring && !before.frequency)}
                  />
                )}
              </RecordField>
              <SelectField
                form={form}
                name="difficulty"
                label="Difficulty Level"
                placeholder="Select difficulty"
                emptyOptionLabel="None"
                options={optionsFromNames(serviceDifficulties)}
              />
              <TextareaField
                form={form}
                name="description"
                label="Description"
                className="col-span-full"
                hint="300 characters max"
                placeholder="Internal description of what this service covers…"
                maxLength={300}
                rows={2}
              />
              <RecurringSwitch value={isRecurring} onValueChange={(on) => set({ isRecurring: on })} />
            </FieldGrid>
          </EditorSection>

          {isRecurring && (
            <ScheduleSection
              form={{ ...form, set: changeSchedule }}
              periods={periods}
              overrides={overrides}
              storedOverrides={hasScheduleFailed ? undefined : (overridesQuery.data ?? [])}
              fallback={
                service && !overridesQuery.data && <QueryState query={overridesQuery} noun="the schedule" />
              }
            />
          )}

          <EditorSection
            title="Commercial & tax"
            className="min-[1360px]:rounded-none min-[1360px]:border-t-0"
          >
            <FieldGrid columns={3}>
              <AmountField form={form} name="fee" label="Professional Fee" placeholder="0" />
              <PicklistField
                form={form}
                name="taxRate"
                label="Tax Rate"
                placeholder="Select tax rate"
                list="service_tax_rates"
                noun="tax rate"
              />
              <TextField form={form} name="sacCode" label="SAC Code" mono placeholder="e.g. 998231" />
              <PicklistField
                form={form}
                name="exemptionReason"
                label="Exemption Reason"
                placeholder="Select exemption reason"
                list="service_exemption_reasons"
                noun="exemption reason"
              />
              <AmountField form={form} name="oopExpenses" label="Out of Pocket Expenses" placeholder="0" />
              <AmountField form={form} name="maxBudget" label="Maximum Budget" placeholder="0" />
              <NumberField form={form} name="tatDays" label="TAT — in Days" mono placeholder="e.g. 3" />
              <TextField form={form} name="tatHours" label="TAT — in Hrs (00:00)" mono placeholder="00:00" />
            </FieldGrid>
          </EditorSection>

          <EditorSection
            title="Additional note"
            className="flex flex-col min-[1360px]:rounded-t-none min-[1360px]:border-t-0"
          >
            <Textarea
              aria-label="Additional note"
              placeholder="Optional note…"
              maxLength={500}
              rows={1}
              // Fills the section, which is as high as the schedule beside it.
              className="flex-1"
              value={values.note}
              onChange={(event) => set({ note: event.target.value })}
            />
            <p className="mt-1 text-faint text-small">
              This note is optional and will be saved to the activity log for this service.
            </p>
          </EditorSection>
        </div>

        <aside className="grid shrink-0 gap-3 pt-1 text-subtle min-[1360px]:grid-cols-[minmax(0,1fr)_776px] min-[1360px]:gap-x-4">
          <HintSection title="Service Checklist">
            No checklist items yet — add them from the service detail page after saving.
          </HintSection>
          <HintSection title="After saving">
            You can configure per-client pricing, add checklist items, set sub-task templates, and define
            document requests from the service detail page.
          </HintSection>
        </aside>
      </ScreenBody>
      <SaveFooter
        onSave={() => hasMissingFields() || save()}
        isSaving={isSaving}
        saveLabel={service ? "Save Changes" : "Save Service"}
        onCancel={goBack}
      />
    </>
  );
}

interface EditorSectionProps {
  title: string;
  className: string;
  children: ReactNode;
}

const EditorSection = ({ title, className, children }: EditorSectionProps) => (
  <section
    className={cn(
      "rounded-card border border-faint bg-card px-4 pt-3 pb-3.5 min-[1360px]:col-start-1",
      className,
    )}
  >
    <h2 className="mb-2 font-bold text-heading text-primary">{title}</h2>
    {children}
  </section>
);

interface RecurringSwitchProps {
  value: boolean;
  onValueChange: (isRecurring: boolean) => void;
}

const RecurringSwitch = ({ value, onValueChange }: RecurringSwitchProps) => (
  <div className="col-span-full flex items-center justify-between gap-4 text-secondary">
    <span>Is this a recurring service? Auto-generates scheduled tasks for clients.</span>
    <PillRadioGroup
      aria-label="Is this a recurring service?"
      options={["Yes", "No"]}
      value={value ? "Yes" : "No"}
      onValueChange={(answer) => onValueChange(answer === "Yes")}
    />
  </div>
);

const HintSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="px-4">
    <h2 className="font-bold text-heading text-primary">{title}</h2>
    <p>{children}</p>
  </section>
);
