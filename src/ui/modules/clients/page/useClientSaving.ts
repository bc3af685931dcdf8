import type { PageInput } from "@/contract/registry";
import { type ClientRecord, useUpdateClient } from "@/ui/data/clients";
import { useSaving } from "@/ui/records/useSaving";

interface DialogOfClient {
  client: ClientRecord;
  /** What the dialog edits: "Business info". */
  subject: string;
  form: { refuse: (error: unknown) => void };
  onClose: () => void;
}

/** Saves some fields of a client. */
export function useClientSaving({ client, subject, form, onClose }: DialogOfClient) {
  const update = useUpdateClient();
  return useSaving(
    (fields: Omit<PageInput<"clients.update">, "id">) => update.mutateAsync({ id: client.id, ...fields }),
    {
      done: { title: `${subject} updated`, body: client.businessName },
      failed: `Could not update ${subject.toLowerCase()}`,
      form,
      close: onClose,
    },
  );
}
