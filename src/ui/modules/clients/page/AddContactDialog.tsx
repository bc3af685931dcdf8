import { type ReactNode, useId } from "react";
import type { ClientContact, ClientContactSearchResult } from "@/contract/clientContacts";
import { useCreateClientContact, useUpdateClientContact } from "@/ui/data/clientContacts";
import { useMasterDataAdd, usePicklist } from "@/ui/data/settings";
import { ToggleSwitch } from "@/ui/kit/ToggleSwitch";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";
import { EditDialog } from "@/ui/records/EditDialog";
import { SelectField, TextField } from "@/ui/records/RecordFields";
import { differences, useRecordForm } from "@/ui/records/useRecordForm";
import { ExistingContactSearch } from "./ExistingContactSearch";

const EMPTY_FORM = {
  firstName: "",
  middleName: "",
  lastName: "",
  designation: "",
  din: "",
  dinStatus: "",
  dinAppointmentDate: "",
  isPrimary: false,
  email: "",
  mobile: "",
  dateOfBirth: "",
  pan: "",
  aadharNumber: "",
  passportNumber: "",
  passportExpiryDate: "",
  fatherName: "",
  addressLine1: "",
  addressLine2: "",
  city: "",
  state: "",
  pincode: "",
};
type ContactForm = typeof EMPTY_FORM;

const recordToForm = (contact: ClientContact): ContactForm => {
  const fields = Object.keys(EMPTY_FORM) as (keyof ContactForm)[];
  return Object.fromEntries(fields.map((field) => [field, contact[field] ?? ""])) as unknown as ContactForm;
};

const forUpdate = (form: ContactForm) => ({ ...form, email: form.email || null });

const filledIn = ({ firstName, isPrimary, ...optional }: ContactForm) => ({
  firstName,
  isPrimary,
  ...Object.fromEntries(Object.entries(optional).filter(([, value]) => value !== "")),
});

interface ContactDialogProps {
  clientId: string;
  /** The contact to edit. Without it the dialog adds one. */
  editing?: ClientContact;
  onOpenChange: (open: boolean) => void;
  onSaved?: (contact: ClientContact) => void;
}

export const AddContactDialog = ({ open, ...rest }: ContactDialogProps & { open: boolean }) =>
  open && <ContactDialog key={rest.editing?.id} {...rest} />;

function ContactDialog({ clientId, editing, onOpenChange, onSaved }: ContactDialogProps) {
  const primaryId = useId();
  const create = useCreateClientContact(clientId);
  const update = useUpdateClientContact();
  const form = useRecordForm(editing ? recordToForm(editing) : EMPTY_FORM, create.error ?? update.error);
  const { before, values, set } = form;
  const dinStatuses = usePicklist("contact_din_statuses", values.dinStatus);
  const states = usePicklist("contact_states", values.state);
  const addDinStatus = useMasterDataAdd("contact_din_statuses", "DIN status");
  const addState = useMasterDataAdd("contact_states", "state");

  function autofill(contact: ClientContactSearchResult) {
    set({ ...recordToForm(contact), isPrimary: false });
    useToastStore.getState().push({ title: `Autofilled from ${contact.clientName}`, tone: "info" });
  }

  async function save() {
    try {
      const saved = editing
        ? await update.mutateAsync({ id: editing.id, ...differences(forUpdate(before), forUpdate(values)) })
        : await create.mutateAsync({ ...filledIn(values), hasPortalAccess: false });
      useToastStore.getState().push({
        title: editing ? "Contact updated" : "Contact added",
        body:
          !editing && values.email
            ? "Turn on Client Portal Access from the contact list to let them sign in."
            : undefined,
        tone: "success",
      });
      onSaved?.(saved);
      onOpenChange(false);
    } catch (error) {
      tellFailure("Could not save contact", error);
    }
  }

  return (
    <EditDialog
      title={editing ? "Edit Contact" : "Add Contact"}
      width={820}
      onClose={() => onOpenChange(false)}
      onSave={save}
      saving={create.isPending || update.isPending}
      canSave={values.firstName !== ""}
      saveLabel={editing ? "Save Changes" : "Save"}
    >
      {!editing && <ExistingContactSearch onPick={autofill} />}
      <Section title="DIN Details" columns="grid-cols-4">
        <TextField form={form} name="firstName" label="First Name" required />
        <TextField form={form} name="middleName" label="Middle Name" />
        <TextField form={form} name="lastName" label="Last Name" />
        <TextField
          form={form}
          name="designation"
          label="Designation"
          placeholder="e.g. Director, Accountant"
        />
        <TextField form={form} name="din" label="DIN" mono />
        <SelectField
          form={form}
          name="dinStatus"
          label="DIN Status"
          placeholder="Select DIN Status"
          options={dinStatuses}
          addNew={addDinStatus}
        />
        <TextField form={form} name="dinAppointmentDate" label="DIN Appointment Date" type="date" />
        <label htmlFor={primaryId} className="mt-5 flex h-9 items-center gap-2.5 text-secondary">
          <ToggleSwitch
            id={primaryId}
            checked={values.isPrimary}
            onCheckedChange={(isPrimary) => set({ isPrimary })}
          />
          Mark as Primary
        </label>
      </Section>
      <Section title="Personal Details" columns="grid-cols-3">
        <TextField
          form={form}
          name="email"
          label="Email ID"
          type="email"
          placeholder="name@company.example"
        />
        <TextField form={form} name="mobile" label="Mobile Number" mono />
        <TextField form={form} name="dateOfBirth" label="Date of Birth" type="date" />
        <TextField form={form} name="pan" label="PAN Number" mono capitals placeholder="ABCDE1234F" />
        <TextField form={form} name="aadharNumber" label="Aadhar Number" mono />
        <TextField form={form} name="passportNumber" label="Passport Number" mono />
        <TextField form={form} name="passportExpiryDate" label="Passport Expiry Date" type="date" />
        <TextField form={form} name="fatherName" label="Father's Name" />
      </Section>
      <Section title="Address Details" columns="grid-cols-2">
        <TextField form={form} name="addressLine1" label="Address Line 1" />
        <TextField form={form} name="addressLine2" label="Address Line 2" />
        <TextField form={form} name="city" label="City" />
        <SelectField
          form={form}
          name="state"
          label="State"
          placeholder="Select State"
          options={states}
          addNew={addState}
        />
        <TextField form={form} name="pincode" label="PIN Code" mono />
      </Section>
    </EditDialog>
  );
}

const Section = ({ title, columns, children }: { title: string; columns: string; children: ReactNode }) => (
  <section className="not-last:mb-4">
    <h3 className="mb-2 rounded-control bg-header px-3 py-1 font-semibold text-secondary text-small">
      {title}
    </h3>
    <div className={`grid gap-x-4 gap-y-3 ${columns}`}>{children}</div>
  </section>
);
