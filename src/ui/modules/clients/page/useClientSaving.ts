import type { RendererInput } from "@/contract/registry";
import { type ClientRecord, useUpdateClient } from "@/ui/data/clients";
import { useSaving } from "@/ui/records/useSaving";

type SendUpdate = (fields: Omit<RendererInput<"clients.update">, "id">) => Promise<ClientRecord>;

interface ClientSavingOptions {
  client: ClientRecord;
  /** What the dialog edits, such as "Business info". */
  subject: string;
  form: { showFieldErrors: (error: unknown) => void };
  onClose: () => void;
}

/** For dialogs that edit some of a client's fields. They save with `save(form.update)`. */
export function useClientSaving({ client, subject, form, onClose }: ClientSavingOptions) {
  const update = useUpdateClient();
  const sendUpdate: SendUpdate = (fields) => update.mutateAsync({ id: client.id, ...fields });
  return useSaving(
    (updateForm: (sendUpdate: SendUpdate) => Promise<ClientRecord>) => updateForm(sendUpdate),
    {
      successMessage: { title: `${subject} updated`, body: client.businessName },
      errorTitle: `Could not update ${subject.toLowerCase()}`,
      form,
      close: onClose,
    },
  );
}
