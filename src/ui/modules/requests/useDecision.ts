import { untilGone } from "@/ui/data/engine/deletion";
import { capitalized } from "@/ui/kit/words";
import { useSaving } from "@/ui/records/useSaving";

/**
 * How a colleague's request is decided, one at a time. It is called "leave request" in what the user reads of it. Where a
 * list shows only what waits, a decision without an answer brings the next request under the pointer, as a deletion does.
 */
export function useDecision(
  noun: string,
  approve: (id: string) => Promise<unknown>,
  reject: (input: { id: string }) => Promise<unknown>,
) {
  const approval = useSaving((id: string) => untilGone(id, approve(id)), {
    done: `${capitalized(noun)} approved`,
    failed: `Could not approve ${noun}`,
  });
  const rejection = useSaving((input: { id: string }) => untilGone(input.id, reject(input)), {
    done: `${capitalized(noun)} rejected`,
    failed: `Could not reject ${noun}`,
  });
  return {
    approve: approval.save,
    reject: (id: string) => rejection.save({ id }),
    isDeciding: approval.isSaving || rejection.isSaving,
  };
}
