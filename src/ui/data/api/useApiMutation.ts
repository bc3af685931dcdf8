import { type UseMutationResult, useMutation } from "@tanstack/react-query";
import { useId } from "react";
import type { OperationId, RendererInput, RendererOutput } from "@/contract/registry";
import { getOpenedModalCount } from "@/ui/kit/overlays/openedModalCount";
import { useShellStore } from "@/ui/navigation/shellStore";
import { callApi } from "./callApi";
import { succeedIfDeleted } from "./deletion";
import { changedResource, type RefreshedChangeId, refreshAfterChange } from "./liveRefresh";

type Send<Id extends OperationId> = (input: RendererInput<Id>) => Promise<RendererOutput<Id>>;

/** Identifies the form that sent the latest change. */
let lastForm = "";

/**
 * Returns a function that sends a form. If the answer is lost and the user submits the form again, even with
 * corrected text, the server makes the change only once. If the user has sent another form in between, they are
 * told that the first attempt succeeded, since they may want a second record.
 */
export function useSendForm<Id extends OperationId>(op: Id): Send<Id> {
  const id = useId();
  return (input) => {
    const form = `${id} ${getOpenedModalCount()}`;
    const isRetry = form === lastForm;
    lastForm = form;
    return callApi(op, input, { form: { place: useShellStore.getState().activeTabId, isRetry } });
  };
}

/** The input of these operations is the id of the record to delete. */
const DELETE_OPERATION = /\.(delete|remove)/;
const getRecordId = (input: unknown) => (typeof input === "string" ? input : (input as { id: string }).id);

interface ChangeOptions {
  /** Whether the mutation counts as running until the resource's own list is loaded again. Defaults to true. */
  waitsForRefresh?: boolean;
}

/**
 * A mutation that calls an API operation, and then refreshes all data that the change may affect. With `mutate`, a
 * hook can add fields to the input or convert the answer.
 *
 *     useApiMutation("clientContacts.update");
 *     useApiMutation("clientNotes.create", (send, body: string) => send({ clientId, body }));
 */
export function useApiMutation<Id extends RefreshedChangeId>(
  op: Id,
): UseMutationResult<RendererOutput<Id>, Error, RendererInput<Id>>;
export function useApiMutation<Id extends RefreshedChangeId, Result, Input = void>(
  op: Id,
  mutate: (send: Send<Id>, input: Input) => Promise<Result>,
  options?: ChangeOptions,
): UseMutationResult<Result, Error, Input>;
export function useApiMutation<Id extends RefreshedChangeId>(
  op: Id,
  mutate: (send: Send<Id>, input: RendererInput<Id>) => Promise<unknown> = (send, input) => send(input),
  { waitsForRefresh = true }: ChangeOptions = {},
) {
  const send = useSendForm(op);
  return useMutation({
    mutationFn: (input: RendererInput<Id>) => {
      const result = mutate(send, input);
      return DELETE_OPERATION.test(op) ? succeedIfDeleted(getRecordId(input), result) : result;
    },
    onSuccess: () => {
      const shown = refreshAfterChange(changedResource(op));
      return waitsForRefresh ? shown : undefined;
    },
  });
}

/** For operations whose only input is a record's id, if the answer isn't needed. */
export const sendId = (send: (input: { id: string }) => Promise<unknown>, id: string) => send({ id });
