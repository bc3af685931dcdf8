import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const RESOURCE = "client-notes";
const list = async (clientId: string) => (await callApi("clientNotes.list", { clientId })).items;

export const useClientNotes = (clientId: string) => useById(["clientNotes", "list"], list, clientId);

export const useCreateClientNote = (clientId: string) =>
  useChange((body: string) => callApi("clientNotes.create", { clientId, body }), RESOURCE);
export const useDeleteClientNote = () =>
  useChange((id: string) => callApi("clientNotes.delete", { id }), RESOURCE);
