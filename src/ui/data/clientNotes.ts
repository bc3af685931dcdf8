import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

const list = async (clientId: string) => (await callApi("clientNotes.list", { clientId })).items;

export const useClientNotes = (clientId: string) => useById(["clientNotes", "list"], list, clientId);

export const useCreateClientNote = (clientId: string) =>
  useChange("clientNotes.create", (send, body: string) => send({ clientId, body }));
export const useDeleteClientNote = () => useChange("clientNotes.delete", byId);
