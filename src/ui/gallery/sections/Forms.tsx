import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { FILE_LIMITS } from "@/contract/constants/files";
import { serviceDifficulties } from "@/contract/constants/services";
import { ApiError } from "@/ui/data/api/ApiError";
import { Example } from "@/ui/gallery/Example";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { MultiSelect } from "@/ui/kit/fields/MultiSelect";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { EditDialog } from "@/ui/records/EditDialog";
import { DialogSection, FieldGrid, FormSection } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { OpenRecord } from "@/ui/records/OpenRecord";
import {
  AmountField,
  CheckboxField,
  DateField,
  NumberField,
  RecordField,
  SelectField,
  SwitchField,
  TextareaField,
  TextField,
} from "@/ui/records/RecordFields";
import { SaveFooter } from "@/ui/records/SaveFooter";
import { UploadSlot } from "@/ui/records/UploadSlot";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

// The gallery runs without the main process. This function replaces its file dialog. Every second file is too large.
let pickCount = 0;
const pickFile = async () => ({
  fileName: "Engagement letter signed by all partners of the firm.pdf",
  mimeType: "application/pdf",
  base64Data: "A".repeat(pickCount++ % 2 === 0 ? 4 : FILE_LIMITS.document + 1),
});
window.api = { ...window.api, pickFile };

export function Forms() {
  const [dialog, setDialog] = useState<"editing" | "reading">();
  const [contact, setContact] = useState<object | undefined>({ firstName: "Meera", din: "08412267" });
  return (
    <>
      <ServiceForm />
      <InvoiceLines />
      <Example title="Dialogs to edit and to read a record, which another user may delete">
        <Button onClick={() => setDialog("editing")}>Edit contact</Button>
        <Button onClick={() => setDialog("reading")}>Read contact</Button>
        <OpenRecord record={contact} noun="contact">
          {(record) =>
            dialog && (
              <ContactDialog
                record={record}
                isReadOnly={dialog === "reading"}
                onDeletedElsewhere={() => setContact(undefined)}
                onClose={() => setDialog(undefined)}
              />
            )
          }
        </OpenRecord>
      </Example>
    </>
  );
}

const serviceFields = fieldsFor<"services.create">()({
  name: "",
  difficulty: null,
  description: "",
  fee: 0,
  taxRatePercent: null,
  isRecurring: true,
});
const taskFields = fieldsFor<"tasks.create">()({ startDate: "", assigneeIds: [] });

/** One field of each kind, and a `RecordField` that contains a `MultiSelect`. */
function ServiceForm() {
  const form = useRecordForm({ ...serviceFields, ...taskFields });
  const [fileName, setFileName] = useState<string>();
  const { save, isSaving } = useSaving(
    async () => {
      await wait(600);
      throw new ApiError("validation_failed", "Fee: This must be at most 1000000.", {
        fee: ["This must be at most 1000000."],
        difficulty: ["Choose one of the values that are offered."],
      });
    },
    { errorTitle: "Could not save service", form },
  );
  return (
    <Example title={`Values to save: ${JSON.stringify(form.filledValues())}`}>
      <div className="flex w-full max-w-200 flex-col gap-3">
        <FormSection
          title="Service details"
          columns={3}
          headerContent={<Badge variant="info">Monthly</Badge>}
        >
          <TextField form={form} name="name" label="Service Name" required />
          <SelectField
            form={form}
            name="difficulty"
            label="Difficulty Level"
            placeholder="Select difficulty"
            isSearchable
            options={optionsFromNames(serviceDifficulties)}
          />
          <DateField form={form} name="startDate" label="Start Date" />
          <AmountField form={form} name="fee" label="Professional Fee" placeholder="0" />
          <NumberField form={form} name="taxRatePercent" label="Tax Rate" hint="In percent" min={0} />
          <RecordField form={form} name="assigneeIds" label="Assignees">
            {({ value, onChange }) => (
              <MultiSelect
                values={value}
                onValuesChange={onChange}
                options={optionsFromNames(["Asha", "Zoya"])}
                placeholder="Select"
              />
            )}
          </RecordField>
          <TextareaField form={form} name="description" label="Description" className="col-span-2" />
          <SwitchField form={form} name="isRecurring" label="Repeats each month" className="mt-5" />
          <CheckboxField form={form} name="isRecurring" label="The same value as a checkbox" />
          <UploadSlot
            label="Engagement letter"
            fileName={fileName}
            onPick={(file) => setFileName(file.fileName)}
            onRemove={() => setFileName(undefined)}
          />
        </FormSection>
        <SaveFooter
          isSaving={isSaving}
          saveLabel="Save Service"
          onSave={() => form.hasMissingFields({ name: "Service Name" }) || save()}
          onCancel={() => form.set({ name: "" })}
        >
          <span>Place for totals</span>
        </SaveFooter>
      </div>
    </Example>
  );
}

interface Line {
  key: string;
  description: string;
  quantity: number;
  taxRatePercent?: number;
}
const NO_LINES: Line[] = [];
const invoiceFields = fieldsFor<"invoices.create">()({ note: "", lineItems: NO_LINES });
const createLine = (): Line => ({ key: crypto.randomUUID(), description: "", quantity: 1 });

/** Fields of a list item have its index in their name: "lineItems.0.quantity". */
function InvoiceLines() {
  const form = useRecordForm(invoiceFields, { lineItems: [createLine()] });
  const lines = form.values.lineItems;
  return (
    <Example title={`Lines: ${JSON.stringify(form.filledValues())}`}>
      <div className="flex w-full max-w-200 flex-col items-start gap-2">
        {lines.map(({ key }, index) => (
          <div key={key} className="flex w-full items-end gap-2">
            <TextField
              form={form}
              name={`lineItems.${index}.description`}
              label="Description"
              className="flex-1"
            />
            <NumberField form={form} name={`lineItems.${index}.quantity`} label="Quantity" className="w-30" />
            <RecordField
              form={form}
              name={`lineItems.${index}.taxRatePercent`}
              label="Tax Rate"
              className="w-30"
            >
              {({ value, onChange }) => (
                <NumberInput
                  emptyValue={null}
                  value={value}
                  onValueChange={(rate) => onChange(rate ?? undefined)}
                />
              )}
            </RecordField>
            <IconButton
              icon={Trash2}
              color="danger"
              size="icon"
              title={`Remove line ${index + 1}`}
              className="mb-0.5"
              onClick={() => form.set({ lineItems: lines.toSpliced(index, 1) })}
            />
          </div>
        ))}
        <Button onClick={() => form.set({ lineItems: [...lines, createLine()] })}>
          <Icon icon={Plus} size={14} />
          Add Service
        </Button>
      </div>
    </Example>
  );
}

const contactFields = fieldsFor<"clientContacts.update">()({
  firstName: "",
  din: "",
  dinStatus: "",
  dateOfBirth: "",
  isPrimary: false,
});

interface ContactDialogProps {
  record: object;
  isReadOnly: boolean;
  onDeletedElsewhere: () => void;
  onClose: () => void;
}

function ContactDialog({ record, isReadOnly, onDeletedElsewhere, onClose }: ContactDialogProps) {
  const form = useRecordForm(contactFields, record);
  const { save, isSaving } = useSaving(() => wait(600), {
    successMessage: "Contact updated",
    errorTitle: "Could not save contact",
    form,
    close: onClose,
  });
  return (
    <EditDialog
      title="Meera Pillai"
      subtitle={isReadOnly ? "Bhandari Foods" : "Edit contact · Bhandari Foods"}
      form={form}
      onSave={isReadOnly ? undefined : save}
      isSaving={isSaving}
      onClose={onClose}
      footerStart={
        !isReadOnly && (
          <Button size="sm" variant="danger" onClick={onDeletedElsewhere}>
            Delete elsewhere
          </Button>
        )
      }
    >
      <DialogSection title="DIN Details" columns={3}>
        <TextField form={form} name="firstName" label="First Name" required />
        <TextField form={form} name="din" label="DIN" mono />
        <SelectField form={form} name="dinStatus" label="DIN Status" options={optionsFromNames(["Active"])} />
      </DialogSection>
      <FieldGrid>
        <DateField form={form} name="dateOfBirth" label="Date of Birth" />
        <SwitchField form={form} name="isPrimary" label="Mark as Primary" className="mt-5" />
      </FieldGrid>
    </EditDialog>
  );
}
