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

const addressesIn = (text: string) =>
  text
    .split(",")
    .map((address) => address.trim())
    .filter(Boolean);

interface SendInvoiceEmailDialogProps extends Pick<Invoice, "id" | "documentNumber"> {
  defaultTo: string | undefined;
  /** The copies that were typed for the last mail. */
  cc: string;
  onClose: (cc: string) => void;
}

/** Mails the document to the client, as a PDF. */
export function SendInvoiceEmailDialog({
  id,
  documentNumber,
  defaultTo,
  cc,
  onClose,
}: SendInvoiceEmailDialogProps) {
  // The client may load after the dialog has opened.
  const form = useRecordForm(mailFields, {
    to: defaultTo,
    cc,
    subject: `${documentNumber} from your accountant`,
    message: `Please find attached ${documentNumber}.`,
  });
  const to = addressesIn(form.values.to);
  const copies = addressesIn(form.values.cc);
  const close = () => onClose(form.values.cc);

  const send = useSendInvoiceEmail().mutateAsync;
  const { save, isSaving } = useSaving(
    async () => {
      const { sent } = await send({
        id,
        to,
        cc: copies.length > 0 ? copies : undefined,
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
