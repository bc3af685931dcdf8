import type { PageInput } from "@/contract/registry";
import { type ClientRecord, useUpdateClient } from "@/ui/data/clients";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";

type ClientFields = Omit<PageInput<"clients.update">, "id">;

/** Saves some fields of a client, reports how that went, and closes the dialog once they are saved. */
export function useSave({ id, businessName }: ClientRecord, close: () => void) {
  const update = useUpdateClient();

  async function save(fields: ClientFields, subject: string) {
    try {
      await update.mutateAsync({ id, ...fields });
      useToastStore.getState().push({ title: `${subject} updated`, body: businessName, tone: "success" });
      close();
    } catch (error) {
      tellFailure(`Could not update ${subject.toLowerCase()}`, error);
    }
  }

  return { save, saving: update.isPending, error: update.error };
}
