import type { PickedFile } from "@/bridge/channels";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

const list = async (clientId: string) => (await callApi("clientDocuments.list", { clientId })).items;

export const useClientDocuments = (clientId: string) => useById(["clientDocuments"], list, clientId);

export const readClientDocument = (id: string) => callApi("clientDocuments.get", { id });

export const useUploadClientDocument = (clientId: string) =>
  useChange("clientDocuments.upload", (send, file: PickedFile) => send({ clientId, ...file }));
export const useRemoveClientDocument = () => useChange("clientDocuments.delete", byId);
