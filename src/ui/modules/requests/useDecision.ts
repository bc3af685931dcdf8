import { capitalized } from "@/ui/kit/words";
import { useSaving } from "@/ui/records/useSaving";

/** How a colleague's request is decided, one at a time. It is called "leave request" in what the user reads of it. */
export function useDecision(
  noun: string,
  approve: (id: string) => Promise<unknown>,
  reject: (input: { id: string }) => Promise<unknown>,
) {
  const approval = useSaving(approve, {
    done: `${capitalized(noun)} approved`,
    failed: `Could not approve ${noun}`,
  });
  const rejection = useSaving(reject, {
    done: `${capitalized(noun)} rejected`,
    failed: `Could not reject ${noun}`,
  });
  return {
    approve: approval.save,
    reject: (id: string) => rejection.save({ id }),
    isDeciding: approval.isSaving || rejection.isSaving,
  };
}
