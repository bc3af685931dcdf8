import { type UseMutationResult, useMutation } from "@tanstack/react-query";
import { useId } from "react";
import type { OperationId, PageInput, PageOutput } from "@/contract/registry";
import { modalsOpened } from "@/ui/kit/overlays/modalsOpened";
import { useShellStore } from "@/ui/navigation/shellStore";
import { callApi } from "./callApi";
import { untilDeleted } from "./deletion";
import { resourceOf, type ShownChangeId, showChange } from "./liveRefresh";

type Send<Id extends OperationId> = (input: PageInput<Id>) => Promise<PageOutput<Id>>;

/** The form that has sent a change last, in the modal in which it stood. */
let lastForm = "";

/**
 * Sends what a form holds. When no answer came and the user presses again, on this screen or back on it later, he means
 * the same one, also if he has corrected a word: it is made once. Whoever has done something else meanwhile reads that
 * it was made, since he may mean a second one.
 */
export function useSendForm<Id extends OperationId>(op: Id): Send<Id> {
  const id = useId();
  return (input) => {
    const form = `${id} ${modalsOpened()}`;
    const isPressedAgain = form === lastForm;
    lastForm = form;
    return callApi(op, input, { form: { place: useShellStore.getState().activeTabId, isPressedAgain } });
  };
}

/** What is called so takes the id of the record that goes. */
const DELETES = /\.(delete|remove)/;
const idIn = (given: unknown) => (typeof given === "string" ? given : (given as { id: string }).id);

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
  const send = useSendForm(op);
  return useMutation({
    mutationFn: (given: PageInput<Id>) => {
      const made = make(send, given);
      return DELETES.test(op) ? untilDeleted(idIn(given), made) : made;
    },
    onSuccess: () => {
      const shown = showChange(resourceOf(op));
      return isAwaited ? shown : undefined;
    },
  });
}

/** For operations that take the id of a record and nothing else, where nobody reads the answer. */
export const byId = (send: (input: { id: string }) => Promise<unknown>, id: string) => send({ id });
