import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listClientNotes = async (clientId: string) => (await callApi("clientNotes.list", { clientId })).items;

export const useClientNotes = (clientId: string) =>
  useQueryById(["clientNotes", "list"], listClientNotes, clientId);

export const useCreateClientNote = (clientId: string) =>
  useApiMutation("clientNotes.create", (send, body: string) => send({ clientId, body }));
export const useDeleteClientNote = () => useApiMutation("clientNotes.delete", sendId);
