import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useListByMember } from "./api/useListByMember";

const reimbursementHttpSource = {
  list: async (query: RendererInput<"reimbursement.list">) =>
    (await callApi("reimbursement.list", query)).items,
};

/** The expense claims of one staff member, or of all whom the user may see. */
export const useReimbursementList = (query: RendererInput<"reimbursement.list"> = {}) =>
  useListByMember("reimbursement", reimbursementHttpSource.list, query);

export const useRequestReimbursement = () => useApiMutation("reimbursement.create");
export const useApproveReimbursement = () => useApiMutation("reimbursement.approve", sendId);
export const useRejectReimbursement = () => useApiMutation("reimbursement.reject");
