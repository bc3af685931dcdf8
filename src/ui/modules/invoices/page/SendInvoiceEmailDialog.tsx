import type { Invoice } from "@/contract/invoices";
import { useSendInvoiceEmail } from "@/ui/data/invoices";
import { EditDialog } from "@/ui/records/EditDialog";
import { localField } from "@/ui/records/fieldsFor";
import { TextareaField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const mailFields = {
  to: localField(""),
  cc: localField(""),
  subject: localField(""),
  message: localField(""),
};

const parseAddresses = (text: string) =>
  text
    .split(",")
    .map((address) => address.trim())
    .filter(Boolean);

interface SendInvoiceEmailDialogProps extends Pick<Invoice, "id" | "documentNumber"> {
  defaultTo: string | undefined;
  /** The CC addresses that the user typed when the dialog was last open. */
  initialCc: string;
  onClose: (ccText: string) => void;
}

/** Sends the document to the client as a PDF by email. */
export function SendInvoiceEmailDialog({
  id,
  documentNumber,
  defaultTo,
  initialCc,
  onClose,
}: SendInvoiceEmailDialogProps) {
  // If `defaultTo` is loaded after the dialog has opened, the form still shows it.
  const form = useRecordForm(mailFields, {
    to: defaultTo,
    cc: initialCc,
    subject: `${documentNumber} from your accountant`,
    message: `Please find attached ${documentNumber}.`,
  });
  const to = parseAddresses(form.values.to);
  const ccAddresses = parseAddresses(form.values.cc);
  const close = () => onClose(form.values.cc);

  const send = useSendInvoiceEmail().mutateAsync;
  const { save, isSaving } = useSaving(
    async () => {
      const { sent } = await send({
        id,
        to,
        cc: ccAddresses.length > 0 ? ccAddresses : undefined,
        subject: form.values.subject.trim() || undefined,
        message: form.values.message.trim() || undefined,
      });
      if (!sent) throw new Error("The mail was not accepted. Try again in a moment.");
    },
    { successMessage: "Email sent", errorTitle: "Could not send email", form, close },
  );

  return (
    <EditDialog
      title={`Email ${documentNumber}`}
      width={560}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={to.length > 0}
      saveLabel="Send"
      savingLabel="Sending…"
      onClose={close}
    >
      <div className="grid gap-3">
        <TextField
          form={form}
          name="to"
          label="To"
          required
          hint="Comma-separated for multiple recipients"
          placeholder="client@example.com"
        />
        <TextField form={form} name="cc" label="CC" />
        <TextField form={form} name="subject" label="Subject" maxLength={500} />
        <TextareaField form={form} name="message" label="Message" rows={4} maxLength={5000} />
      </div>
    </EditDialog>
  );
}
