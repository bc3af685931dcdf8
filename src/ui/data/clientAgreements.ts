import type { PickedFile } from "@/bridge/channels";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const listClientAgreements = async (clientId: string) =>
  (await callApi("clientAgreements.list", { clientId })).items;
const listAttachments = async (agreementId: string) =>
  (await callApi("clientAgreementAttachments.list", { agreementId })).items;

export const useClientAgreements = (clientId: string) =>
  useQueryById(["clientAgreements", "list"], listClientAgreements, clientId);

export const useCreateClientAgreement = (clientId: string) =>
  useApiMutation(
    "clientAgreements.create",
    (send, agreement: Omit<RendererInput<"clientAgreements.create">, "clientId">) =>
      send({ clientId, ...agreement }),
  );
export const useUpdateClientAgreement = () => useApiMutation("clientAgreements.update");
export const useDeleteClientAgreement = () => useApiMutation("clientAgreements.delete", sendId);

/** Nothing is loaded for a new agreement, which has no id yet. */
export const useClientAgreementAttachments = (agreementId?: string) =>
  useQueryById(["clientAgreements", "attachments"], listAttachments, agreementId);

export const readClientAgreementAttachment = (id: string) =>
  callApi("clientAgreementAttachments.detail", { id });

export const useUploadClientAgreementAttachment = (agreementId = "") =>
  useApiMutation("clientAgreementAttachments.upload", (send, file: PickedFile) =>
    send({ agreementId, ...file }),
  );
export const useRemoveClientAgreementAttachment = () =>
  useApiMutation("clientAgreementAttachments.delete", sendId);
