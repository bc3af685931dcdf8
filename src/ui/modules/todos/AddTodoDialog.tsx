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
const ENDS: Record<TodoRecurrenceEndsType, string> = {
  never: "Never",
  on_date: "On Date",
  after_n: "After N",
};
const START_DAYS = Array.from({ length: 31 }, (_, index) => ({
  value: String(index + 1),
  label: `Day ${index + 1}`,
}));

const sentFields = fieldsFor<"todos.create">()({
  title: "",
  dueDate: null,
  priority: "medium",
  tag: null,
  clientId: null,
  assigneeIds: [],
});
const todoFields = {
  ...sentFields,
  isRepeated: localField(false),
  frequency: localField<TodoRecurrenceFrequency>("monthly"),
  /** Empty, it is the day on which the to-do is due. */
  startDay: localField(""),
  endsType: localField<TodoRecurrenceEndsType>("never"),
  endsDate: localField(""),
  endsCount: localField(1),
};
const useTodoForm = () => useRecordForm(todoFields);
type TodoForm = ReturnType<typeof useTodoForm>;

const startDayOf = ({ startDay, dueDate }: TodoForm["values"]) =>
  startDay || String(Number(dueDate?.slice(8)) || 1);

/** What was chosen stays in the form while the to-do isn't to be repeated, and isn't sent. */
function recurrenceOf(values: TodoForm["values"]) {
  const { isRepeated, frequency, endsType, endsDate, endsCount } = values;
  return {
    enabled: isRepeated,
    frequency: isRepeated ? frequency : null,
    startDay: isRepeated ? Number(startDayOf(values)) : null,
    endsType: isRepeated ? endsType : null,
    endsDate: (isRepeated && endsType === "on_date" && endsDate) || null,
    endsCount: isRepeated && endsType === "after_n" ? endsCount || 1 : null,
  };
}

interface AddTodoDialogProps extends EntryDialogProps {
  /** Whether the user wants to name a tag first. */
  startsWithTag: boolean;
}

export function AddTodoDialog({ startsWithTag, ...dialog }: AddTodoDialogProps) {
  const form = useTodoForm();
  const create = useCreateTodo().mutateAsync;
  const clients = useClientOptions();
  const staff = useAssignableUsers();
  const stillThere = useAssignableIdFilter();
  const { save, isSaving } = useSaving(
    () =>
      create({
        ...form.filledValues(sentFields),
        assigneeIds: stillThere(form.values.assigneeIds),
        recurrence: recurrenceOf(form.values),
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
          autoFocus={startsWithTag}
        />
        <SelectField
          form={form}
          name="clientId"
          label="Client"
          placeholder="Select Client"
          emptyOptionLabel="No client"
          options={clients}
        />
        <RecordField form={form} name="assigneeIds" label="Assignees" className="col-span-full">
          {({ value, onChange }) => (
            // biome-ignore lint/a11y/useSemanticElements: the label above names it
            <div
              role="group"
              aria-label="Assignees"
              className="flex max-h-33 flex-wrap gap-1.5 overflow-y-auto"
            >
              {staff.data?.map((member) => {
                const isChosen = value.includes(member.id);
                return (
                  <button
                    key={member.id}
                    type="button"
                    aria-pressed={isChosen}
                    onClick={() =>
                      onChange(isChosen ? value.filter((id) => id !== member.id) : [...value, member.id])
                    }
                    className={cn(
                      "h-7 rounded-full border px-3 text-control focus-visible:-outline-offset-2",
                      isChosen
                        ? "border-brand-tint bg-brand-tint font-semibold text-brand"
                        : "border-faint text-muted hover:bg-header",
                    )}
                  >
                    {fullName(member)}
                  </button>
                );
              })}
              <QueryState query={staff} noun="staff" />
            </div>
          )}
        </RecordField>
      </FieldGrid>
    </EditDialog>
  );
}

function RecurrencePanel({ form }: { form: TodoForm }) {
  const today = useToday();
  const { isRepeated, frequency, endsType } = form.values;
  const startDay = startDayOf(form.values);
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
          checked={isRepeated}
          onCheckedChange={(on) => form.set({ isRepeated: on })}
        />
      </header>
      {isRepeated && (
        <div className="mt-3 grid gap-3">
          <RecordField form={form} name="frequency" label="Frequency">
            {(control) => <ButtonChoice label="Frequency" options={FREQUENCIES} {...control} />}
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
            {(control) => <ButtonChoice label="Ends" options={ENDS} {...control} />}
          </RecordField>
          {endsType === "on_date" && <DateField form={form} name="endsDate" label="End Date" />}
          {endsType === "after_n" && (
            <RecordField form={form} name="endsCount" label="How many in all">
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

interface ButtonChoiceProps<Value extends string> {
  label: string;
  options: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
}

/** One of a few, all in sight. */
function ButtonChoice<Value extends string>({ label, options, value, onChange }: ButtonChoiceProps<Value>) {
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
