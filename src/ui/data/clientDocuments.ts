import type { PickedFile } from "@/bridge/channels";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const RESOURCE = "client-documents";
const list = async (clientId: string) => (await callApi("clientDocuments.list", { clientId })).items;

export const useClientDocuments = (clientId: string) => useById(["clientDocuments"], list, clientId);

export const readClientDocument = (id: string) => callApi("clientDocuments.get", { id });

export const useUploadClientDocument = (clientId: string) =>
  useChange((file: PickedFile) => callApi("clientDocuments.upload", { clientId, ...file }), RESOURCE);
export const useRemoveClientDocument = () =>
  useChange((id: string) => callApi("clientDocuments.delete", { id }), RESOURCE);
