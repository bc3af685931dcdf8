import type { Dsc } from "@/contract/dsc";
import { useDeleteDsc, useRevealDscPassword } from "@/ui/data/dsc";
import { useRevealInToast } from "@/ui/records/revealing";
import { useSaving } from "@/ui/records/useSaving";

export interface DscActions {
  reveal: (dsc: Dsc) => void;
  edit: (dsc: Dsc) => void;
  remove: (dsc: Dsc) => void;
}

/** What can be done with a certificate in its row. */
export function useDscActions(edit: DscActions["edit"]): DscActions {
  const reveal = useRevealInToast(useRevealDscPassword());
  const { save: remove } = useSaving(useDeleteDsc().mutateAsync, {
    done: "DSC removed",
    failed: "Could not remove DSC",
  });
  return { reveal: (dsc) => reveal(dsc, dsc.holderName), edit, remove: ({ id }) => remove(id) };
}
