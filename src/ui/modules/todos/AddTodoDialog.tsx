import { Repeat } from "lucide-react";
import { useId } from "react";
import type {
  TodoPriority,
  TodoRecurrenceEndsType,
  TodoRecurrenceFrequency,
} from "@/contract/constants/todos";
import { hasStartDay, nextStartDate } from "@/rules/todos/recurrence";
import { useClientOptions } from "@/ui/data/clients";
import { useAssignableIdFilter, useAssignableUsers } from "@/ui/data/team";
import { useCreateTodo } from "@/ui/data/todos";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly } from "@/ui/kit/dates";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { Select } from "@/ui/kit/fields/Select";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { IconTile } from "@/ui/kit/IconTile";
import { fullName } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor, localField } from "@/ui/records/fieldsFor";
import { QueryState } from "@/ui/records/QueryState";
import { DateField, RecordField, SelectField, TextField } from "@/ui/records/RecordFields";
import type { EntryDialogProps } from "@/ui/records/useEntryDialog";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const PRIORITIES: Record<TodoPriority, string> = { low: "Low", medium: "Medium", high: "High" };
const FREQUENCIES: Record<TodoRecurrenceFrequency, string> = {
  daily: "Daily",
  weekly: "Weekly",
  monthly: "Monthly",
  quarterly: "Quarterly",
  half_yearly: "Half Yearly",
  yearly: "Yearly",
  every_2_years: "Every 2 Years",
  every_3_years: "Every 3 Years",
};
const END_TYPES: Record<TodoRecurrenceEndsType, string> = {
  never: "Never",
  on_date: "On Date",
  after_n: "After N",
};
const START_DAYS = Array.from({ length: 31 }, (_, index) => ({
  value: String(index + 1),
  label: `Day ${index + 1}`,
}));

const storedFields = fieldsFor<"todos.create">()({
  title: "",
  dueDate: null,
  priority: "medium",
  tag: null,
  clientId: null,
  assigneeIds: [],
});
const todoFields = {
  ...storedFields,
  isRecurring: localField(false),
  frequency: localField<TodoRecurrenceFrequency>("monthly"),
  /** If empty, the day of the due date is used. */
  startDay: localField(""),
  endsType: localField<TodoRecurrenceEndsType>("never"),
  endsDate: localField(""),
  endsCount: localField(1),
};
const useTodoForm = () => useRecordForm(todoFields);
type TodoForm = ReturnType<typeof useTodoForm>;

const getStartDay = ({ startDay, dueDate }: TodoForm["values"]) =>
  startDay || String(Number(dueDate?.slice(8)) || 1);

/** If recurrence is off, all its values are sent as null, although the form still contains them. */
function buildRecurrence(values: TodoForm["values"]) {
  const { isRecurring, frequency, endsType, endsDate, endsCount } = values;
  return {
    enabled: isRecurring,
    frequency: isRecurring ? frequency : null,
    startDay: isRecurring ? Number(getStartDay(values)) : null,
    endsType: isRecurring ? endsType : null,
    endsDate: (isRecurring && endsType === "on_date" && endsDate) || null,
    endsCount: isRecurring && endsType === "after_n" ? endsCount || 1 : null,
  };
}

interface AddTodoDialogProps extends EntryDialogProps {
  /** Whether the tag field gets the focus when the dialog opens. */
  focusesTagField: boolean;
}

export function AddTodoDialog({ focusesTagField, ...dialog }: AddTodoDialogProps) {
  const form = useTodoForm();
  const createTodo = useCreateTodo().mutateAsync;
  const clientOptions = useClientOptions();
  const staffQuery = useAssignableUsers();
  const filterAssignableIds = useAssignableIdFilter();
  const { save, isSaving } = useSaving(
    () =>
      createTodo({
        ...form.filledValues(storedFields),
        assigneeIds: filterAssignableIds(form.values.assigneeIds),
        recurrence: buildRecurrence(form.values),
      }),
    { successMessage: "To-do created", errorTitle: "Could not create to-do", form, close: dialog.onClose },
  );

  return (
    <EditDialog
      {...dialog}
      title="New To-Do"
      subtitle="Fill in the details below"
      width={640}
      form={form}
      onSave={() => form.hasMissingFields({ title: "Title" }) || save()}
      isSaving={isSaving}
      saveLabel="Add To-Do"
    >
      <FieldGrid>
        <TextField
          form={form}
          name="title"
          label="To-Do Title"
          required
          placeholder="e.g. Call to discuss pricing"
          maxLength={300}
          className="col-span-full"
        />
        <DateField form={form} name="dueDate" label="Due Date" />
        <SelectField
          form={form}
          name="priority"
          label="Priority"
          options={Object.entries(PRIORITIES).map(([value, label]) => ({ value, label }))}
        />
        <RecurrencePanel form={form} />
        <TextField
          form={form}
          name="tag"
          label="Tag"
          placeholder="Select Tag"
          maxLength={100}
          autoFocus={focusesTagField}
        />
        <SelectField
          form={form}
          name="clientId"
          label="Client"
          placeholder="Select Client"
          emptyOptionLabel="No client"
          options={clientOptions}
        />
        <RecordField form={form} name="assigneeIds" label="Assignees" className="col-span-full">
          {({ value, onChange }) => (
            // biome-ignore lint/a11y/useSemanticElements: the label above already names the group
            <div
              role="group"
              aria-label="Assignees"
              className="flex max-h-33 flex-wrap gap-1.5 overflow-y-auto"
            >
              {staffQuery.data?.map((member) => {
                const isSelected = value.includes(member.id);
                return (
                  <button
                    key={member.id}
                    type="button"
                    aria-pressed={isSelected}
                    onClick={() =>
                      onChange(isSelected ? value.filter((id) => id !== member.id) : [...value, member.id])
                    }
                    className={cn(
                      "h-7 rounded-full border px-3 text-control focus-visible:-outline-offset-2",
                      isSelected
                        ? "border-brand-tint bg-brand-tint font-semibold text-brand"
                        : "border-faint text-muted hover:bg-header",
                    )}
                  >
                    {fullName(member)}
                  </button>
                );
              })}
              <QueryState query={staffQuery} noun="staff" />
            </div>
          )}
        </RecordField>
      </FieldGrid>
    </EditDialog>
  );
}

function RecurrencePanel({ form }: { form: TodoForm }) {
  const today = useToday();
  const { isRecurring, frequency, endsType } = form.values;
  const startDay = getStartDay(form.values);
  return (
    <section className="col-span-full rounded-card border border-faint p-3">
      <header className="flex items-center gap-3">
        <IconTile icon={Repeat} hue="purple" size={34} />
        <div className="flex-1">
          <h3 className="font-semibold text-primary">Recurrence</h3>
          <p className="text-small text-subtle">Repeat this to-do automatically</p>
        </div>
        <ToggleSwitch
          aria-label="Enable recurrence"
          checked={isRecurring}
          onCheckedChange={(isOn) => form.set({ isRecurring: isOn })}
        />
      </header>
      {isRecurring && (
        <div className="mt-3 grid gap-3">
          <RecordField form={form} name="frequency" label="Frequency">
            {(control) => <RadioButtons label="Frequency" options={FREQUENCIES} {...control} />}
          </RecordField>
          {hasStartDay(frequency) && (
            <RecordField
              form={form}
              name="startDay"
              label="Start Day"
              hint={`(${formatDateOnly(nextStartDate(Number(startDay), today))})`}
            >
              {({ onChange }) => <Select options={START_DAYS} value={startDay} onValueChange={onChange} />}
            </RecordField>
          )}
          <RecordField form={form} name="endsType" label="Ends">
            {(control) => <RadioButtons label="Ends" options={END_TYPES} {...control} />}
          </RecordField>
          {endsType === "on_date" && <DateField form={form} name="endsDate" label="End Date" />}
          {endsType === "after_n" && (
            <RecordField form={form} name="endsCount" label="Total number of to-dos">
              {({ value, onChange }) => (
                <NumberInput
                  min={1}
                  value={value}
                  onValueChange={onChange}
                  onBlur={() => onChange(value || 1)}
                />
              )}
            </RecordField>
          )}
        </div>
      )}
    </section>
  );
}

interface RadioButtonsProps<Value extends string> {
  label: string;
  options: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
}

/** A choice between a few options, which are shown as buttons beside each other. */
function RadioButtons<Value extends string>({ label, options, value, onChange }: RadioButtonsProps<Value>) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className="grid grid-cols-4 gap-2">
      {(Object.entries(options) as [Value, string][]).map(([option, text]) => (
        <label
          key={option}
          className="relative grid h-8 cursor-pointer place-items-center rounded-control border border-faint text-control text-muted hover:bg-header has-checked:border-brand has-checked:bg-brand-tint has-checked:font-semibold has-checked:text-brand has-focus-visible:shadow-focus"
        >
          <input
            type="radio"
            name={name}
            className="absolute inset-0 appearance-none outline-none"
            checked={option === value}
            onChange={() => onChange(option)}
          />
          {text}
        </label>
      ))}
    </div>
  );
}
