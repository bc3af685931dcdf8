import type { PickedFile } from "@/bridge/channels";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listClientDocuments = async (clientId: string) =>
  (await callApi("clientDocuments.list", { clientId })).items;

export const useClientDocuments = (clientId: string) =>
  useQueryById(["clientDocuments"], listClientDocuments, clientId);

export const readClientDocument = (id: string) => callApi("clientDocuments.get", { id });

export const useUploadClientDocument = (clientId: string) =>
  useApiMutation("clientDocuments.upload", (send, file: PickedFile) => send({ clientId, ...file }));
export const useRemoveClientDocument = () => useApiMutation("clientDocuments.delete", sendId);
