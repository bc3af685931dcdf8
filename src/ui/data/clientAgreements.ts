import type { PickedFile } from "@/bridge/channels";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

const list = async (clientId: string) => (await callApi("clientAgreements.list", { clientId })).items;
const listAttachments = async (agreementId: string) =>
  (await callApi("clientAgreementAttachments.list", { agreementId })).items;

export const useClientAgreements = (clientId: string) =>
  useById(["clientAgreements", "list"], list, clientId);

export const useCreateClientAgreement = (clientId: string) =>
  useChange(
    "clientAgreements.create",
    (send, agreement: Omit<PageInput<"clientAgreements.create">, "clientId">) =>
      send({ clientId, ...agreement }),
  );
export const useUpdateClientAgreement = () => useChange("clientAgreements.update");
export const useDeleteClientAgreement = () => useChange("clientAgreements.delete", byId);

/** Not asked for while the agreement is new. */
export const useClientAgreementAttachments = (agreementId?: string) =>
  useById(["clientAgreements", "attachments"], listAttachments, agreementId);

export const readClientAgreementAttachment = (id: string) =>
  callApi("clientAgreementAttachments.detail", { id });

export const useUploadClientAgreementAttachment = (agreementId = "") =>
  useChange("clientAgreementAttachments.upload", (send, file: PickedFile) => send({ agreementId, ...file }));
export const useRemoveClientAgreementAttachment = () => useChange("clientAgreementAttachments.delete", byId);
