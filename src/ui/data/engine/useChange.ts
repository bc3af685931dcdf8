import { type UseMutationResult, useMutation } from "@tanstack/react-query";
import type { PageInput, PageOutput } from "@/contract/registry";
import { sendForm } from "./callApi";
import { resourceOf, type ShownChangeId, showChange } from "./liveRefresh";

type Send<Id extends ShownChangeId> = (input: PageInput<Id>) => Promise<PageOutput<Id>>;

interface ChangeOptions {
  /** Whether the change counts as running until the resource's own list shows it. It does unless said otherwise. */
  isAwaited?: boolean;
}

/**
 * A change of the server's data, named by its operation. What it may show in loads again, as it does for everybody
 * else. A hook that adds fields, or makes something else of the answer, sends the operation itself.
 *
 *     useChange("clientContacts.update");
 *     useChange("clientNotes.create", (send, body: string) => send({ clientId, body }));
 */
export function useChange<Id extends ShownChangeId>(
  op: Id,
): UseMutationResult<PageOutput<Id>, Error, PageInput<Id>>;
export function useChange<Id extends ShownChangeId, Result, Given = void>(
  op: Id,
  make: (send: Send<Id>, given: Given) => Promise<Result>,
  options?: ChangeOptions,
): UseMutationResult<Result, Error, Given>;
export function useChange<Id extends ShownChangeId>(
  op: Id,
  make: (send: Send<Id>, given: PageInput<Id>) => Promise<unknown> = (send, input) => send(input),
  { isAwaited = true }: ChangeOptions = {},
) {
  return useMutation({
    mutationFn: (given: PageInput<Id>) => make((input) => sendForm(op, input), given),
    onSuccess: () => {
      const shown = showChange(resourceOf(op));
      return isAwaited ? shown : undefined;
    },
  });
}

/** For operations that take the id of a record and nothing else, where nobody reads the answer. */
export const byId = (send: (input: { id: string }) => Promise<unknown>, id: string) => send({ id });
