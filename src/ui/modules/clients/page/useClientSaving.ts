import type { RendererInput } from "@/contract/registry";
import { type ClientRecord, useUpdateClient } from "@/ui/data/clients";
import { useSaving } from "@/ui/records/useSaving";

type Send = (fields: Omit<RendererInput<"clients.update">, "id">) => Promise<ClientRecord>;

interface DialogOfClient {
  client: ClientRecord;
  /** What the dialog edits: "Business info". */
  subject: string;
  form: { showFieldErrors: (error: unknown) => void };
  onClose: () => void;
}

/** Saves some fields of a client, by a form's `update`. */
export function useClientSaving({ client, subject, form, onClose }: DialogOfClient) {
  const update = useUpdateClient();
  const send: Send = (fields) => update.mutateAsync({ id: client.id, ...fields });
  return useSaving((save: (send: Send) => Promise<ClientRecord>) => save(send), {
    successMessage: { title: `${subject} updated`, body: client.businessName },
    errorTitle: `Could not update ${subject.toLowerCase()}`,
    form,
    close: onClose,
  });
}
