import { succeedIfRemoved } from "@/ui/data/api/deletion";
import { capitalize } from "@/ui/kit/text";
import { useSaving } from "@/ui/records/useSaving";

/**
 * How a colleague's request is decided, one at a time. It is called "leave request" in what the user reads of it. Where a
 * list shows only what waits, a decision without an answer brings the next request under the pointer, as a deletion does.
 */
export function useDecision(
  noun: string,
  approve: (id: string) => Promise<unknown>,
  reject: (input: { id: string }) => Promise<unknown>,
  /** What a failure names, on a screen that has more than one kind. */
  failing = "",
) {
  // Without an answer, a colleague may have decided otherwise.
  const told = (how: string) => (isOwn: boolean) => `${capitalize(noun)} ${isOwn ? how : "decided"}`;
  const approval = useSaving((id: string) => succeedIfRemoved(id, approve(id)), {
    successMessage: told("approved"),
    errorTitle: `Could not approve ${failing}`.trim(),
  });
  const rejection = useSaving((input: { id: string }) => succeedIfRemoved(input.id, reject(input)), {
    successMessage: told("rejected"),
    errorTitle: `Could not reject ${failing}`.trim(),
  });
  return {
    approve: approval.save,
    reject: (id: string) => rejection.save({ id }),
    isDeciding: approval.isSaving || rejection.isSaving,
  };
}
