import { type NoticeAudience, noticePriorities } from "@/contract/constants/notices";
import { useCreateNotice } from "@/ui/data/notices";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor, localField } from "@/ui/records/fieldsFor";
import {
  CheckboxField,
  DateField,
  RecordField,
  SelectField,
  TextareaField,
  TextField,
} from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const AUDIENCES = { "All staff": "all", "Managers only": "managers", "Selected teams": "teams" } as const;
type Audience = keyof typeof AUDIENCES;
const AUDIENCE_LABELS = Object.keys(AUDIENCES) as Audience[];

const storedFields = fieldsFor<"notices.create">()({
  title: "",
  body: "",
  priority: "Normal",
  expiresOn: "",
  pinned: false,
});
const noticeFields = { ...storedFields, audience: localField<Audience>("All staff") };

export function NoticeDialog({ onClose }: { onClose: () => void }) {
  const createNotice = useCreateNotice().mutateAsync;
  const form = useRecordForm(noticeFields);
  const audience: NoticeAudience = AUDIENCES[form.values.audience];
  const { save, isSaving } = useSaving(() => createNotice({ ...form.filledValues(storedFields), audience }), {
    successMessage: "Notice published",
    errorTitle: "Could not publish notice",
    form,
    close: onClose,
  });

  const submit = () =>
    form.hasMissingFields(
      { title: "Title", body: "Message" },
      { title: "Missing details", body: "Fill in a title and message." },
    ) ||
    form.hasMissingFields(
      { expiresOn: "Expires on" },
      {
        title: "Expiry date required",
        body: 'Every notice needs an "Expires on" date so it eventually comes off the board.',
      },
    ) ||
    save();

  return (
    <EditDialog
      title="New notice"
      width={560}
      form={form}
      onSave={submit}
      isSaving={isSaving}
      saveLabel="Publish notice"
      savingLabel="Publishing…"
      onClose={onClose}
    >
      <FieldGrid>
        <TextField form={form} name="title" label="Title" required className="col-span-full" />
        <TextareaField form={form} name="body" label="Message" required rows={4} className="col-span-full" />
        <SelectField
          form={form}
          name="priority"
          label="Priority"
          placeholder="Select priority"
          options={optionsFromNames(noticePriorities)}
        />
        <DateField form={form} name="expiresOn" label="Expires on" required />
        <RecordField form={form} name="audience" label="Audience" className="col-span-full">
          {({ value, onChange }) => (
            <PillRadioGroup
              aria-label="Audience"
              options={AUDIENCE_LABELS}
              value={value}
              onValueChange={onChange}
            />
          )}
        </RecordField>
        <CheckboxField
          form={form}
          name="pinned"
          label="Pin to top of notice board"
          className="col-span-full"
        />
      </FieldGrid>
    </EditDialog>
  );
}
