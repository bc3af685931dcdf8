import type { PickedFile } from "@/bridge/channels";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

type NewAgreement = PageInput<"clientAgreements.create">;

const list = async (clientId: string) => (await callApi("clientAgreements.list", { clientId })).items;
const listAttachments = async (agreementId: string) =>
  (await callApi("clientAgreementAttachments.list", { agreementId })).items;

export const useClientAgreements = (clientId: string) =>
  useById(["clientAgreements", "list"], list, clientId);

export const useCreateClientAgreement = (clientId: string) =>
  useChange(
    (agreement: Omit<NewAgreement, "clientId">) =>
      callApi("clientAgreements.create", { clientId, ...agreement }),
    "client-agreements",
  );
export const useUpdateClientAgreement = () =>
  useChange(
    (changes: PageInput<"clientAgreements.update">) => callApi("clientAgreements.update", changes),
    "client-agreements",
  );
export const useDeleteClientAgreement = () =>
  useChange((id: string) => callApi("clientAgreements.delete", { id }), "client-agreements");

/** Not asked for while the agreement is new. */
export const useClientAgreementAttachments = (agreementId?: string) =>
  useById(["clientAgreements", "attachments"], listAttachments, agreementId);

export const readClientAgreementAttachment = (id: string) =>
  callApi("clientAgreementAttachments.detail", { id });

export const useUploadClientAgreementAttachment = (agreementId = "") =>
  useChange(
    (file: PickedFile) => callApi("clientAgreementAttachments.upload", { agreementId, ...file }),
    "client-agreement-attachments",
  );
export const useRemoveClientAgreementAttachment = () =>
  useChange(
    (id: string) => callApi("clientAgreementAttachments.delete", { id }),
    "client-agreement-attachments",
  );
