import type { ClientContact, ClientContactSearchResult } from "@/contract/clientContacts";
import { useAuthStore } from "@/ui/data/authStore";
import { useCreateClientContact, useUpdateClientContact } from "@/ui/data/clientContacts";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { EditDialog } from "@/ui/records/EditDialog";
import { DialogSection } from "@/ui/records/FormSection";
import { fieldsFor, initialValues } from "@/ui/records/fieldsFor";
import { PicklistField } from "@/ui/records/PicklistField";
import { DateField, SwitchField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { ExistingContactSearch } from "./ExistingContactSearch";

const contactFields = fieldsFor<"clientContacts.create" | "clientContacts.update">()({
  firstName: "",
  middleName: "",
  lastName: "",
  designation: "",
  din: "",
  dinStatus: "",
  dinAppointmentDate: "",
  isPrimary: false,
  email: null,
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
});

interface AddContactDialogProps {
  clientId: string;
  /** The contact to edit. Without it, the dialog adds a new one. */
  editing?: ClientContact;
  onClose: () => void;
  onSaved?: (contact: ClientContact) => void;
}

export function AddContactDialog({ clientId, editing, onClose, onSaved }: AddContactDialogProps) {
  const create = useCreateClientContact(clientId);
  const update = useUpdateClientContact();
  const hasClientPortal = useAuthStore((state) => state.hasClientPortal);
  const form = useRecordForm(contactFields, editing);
  const { values, set } = form;

  function autofill(contact: ClientContactSearchResult) {
    set({ ...initialValues(contactFields, contact), isPrimary: false });
    useToastStore.getState().push({ title: `Autofilled from ${contact.clientName}`, tone: "info" });
  }

  const { save, isSaving } = useSaving(
    () =>
      editing
        ? form.update((changes) => update.mutateAsync({ id: editing.id, ...changes }))
        : create.mutateAsync({ ...form.filledValues(), hasPortalAccess: false }),
    {
      successMessage: ({ email }) => ({
        title: editing ? "Contact updated" : "Contact added",
        body:
          !editing && email && hasClientPortal
            ? "Turn on Client Portal Access from the contact list to let them sign in."
            : undefined,
      }),
      errorTitle: "Could not save contact",
      form,
      close: (saved) => {
        onSaved?.(saved);
        onClose();
      },
    },
  );

  return (
    <EditDialog
      title={editing ? "Edit Contact" : "Add Contact"}
      width={820}
      onClose={onClose}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={values.firstName !== ""}
      saveLabel={editing ? "Save Changes" : "Save"}
    >
      {!editing && <ExistingContactSearch onSelect={autofill} />}
      <DialogSection title="DIN Details" columns={4}>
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
        <PicklistField
          form={form}
          name="dinStatus"
          label="DIN Status"
          placeholder="Select DIN Status"
          list="contact_din_statuses"
          noun="DIN status"
        />
        <DateField form={form} name="dinAppointmentDate" label="DIN Appointment Date" />
        <SwitchField form={form} name="isPrimary" label="Mark as Primary" className="mt-5" />
      </DialogSection>
      <DialogSection title="Personal Details" columns={3}>
        <TextField
          form={form}
          name="email"
          label="Email ID"
          type="email"
          placeholder="name@company.example"
        />
        <TextField form={form} name="mobile" label="Mobile Number" mono />
        <DateField form={form} name="dateOfBirth" label="Date of Birth" />
        <TextField form={form} name="pan" label="PAN Number" mono capitals placeholder="ABCDE1234F" />
        <TextField form={form} name="aadharNumber" label="Aadhar Number" mono />
        <TextField form={form} name="passportNumber" label="Passport Number" mono />
        <DateField form={form} name="passportExpiryDate" label="Passport Expiry Date" />
        <TextField form={form} name="fatherName" label="Father's Name" />
      </DialogSection>
      <DialogSection title="Address Details">
        <TextField form={form} name="addressLine1" label="Address Line 1" />
        <TextField form={form} name="addressLine2" label="Address Line 2" />
        <TextField form={form} name="city" label="City" />
        <PicklistField
          form={form}
          name="state"
          label="State"
          placeholder="Select State"
          list="contact_states"
          noun="state"
        />
        <TextField form={form} name="pincode" label="PIN Code" mono />
      </DialogSection>
    </EditDialog>
  );
}
