import { succeedIfRemoved } from "@/ui/data/api/deletion";
import { capitalize } from "@/ui/kit/text";
import { useSaving } from "@/ui/records/useSaving";

/**
 * Returns functions to approve and reject requests of staff members. `noun` names the request in messages, such as
 * "leave request".
 */
export function useRequestDecision(
  noun: string,
  approve: (id: string) => Promise<unknown>,
  reject: (input: { id: string }) => Promise<unknown>,
  /** Names the request in the title of an error, on screens with several kinds of requests. */
  errorNoun = "",
) {
  // If the server's answer was lost, `isConfirmed` is false: the request isn't pending any more, but another user may
  // have decided it. So the message doesn't say how it was decided.
  const createSuccessMessage = (decision: string) => (isConfirmed: boolean) =>
    `${capitalize(noun)} ${isConfirmed ? decision : "decided"}`;
  const approval = useSaving((id: string) => succeedIfRemoved(id, approve(id)), {
    successMessage: createSuccessMessage("approved"),
    errorTitle: `Could not approve ${errorNoun}`.trim(),
  });
  const rejection = useSaving((input: { id: string }) => succeedIfRemoved(input.id, reject(input)), {
    successMessage: createSuccessMessage("rejected"),
    errorTitle: `Could not reject ${errorNoun}`.trim(),
  });
  return {
    approve: approval.save,
    reject: (id: string) => rejection.save({ id }),
    isDeciding: approval.isSaving || rejection.isSaving,
  };
}
