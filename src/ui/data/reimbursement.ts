import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";
import { usePeopleList } from "./engine/usePeopleList";

const reimbursementHttpSource = {
  list: async (query: PageInput<"reimbursement.list">) => (await callApi("reimbursement.list", query)).items,
};

/** The claims of one member, or of all whom the user may see. */
export const useReimbursementList = (query: PageInput<"reimbursement.list"> = {}) =>
  usePeopleList("reimbursement", reimbursementHttpSource.list, query);

export const useRequestReimbursement = () => useChange("reimbursement.create");
export const useApproveReimbursement = () => useChange("reimbursement.approve", byId);
export const useRejectReimbursement = () => useChange("reimbursement.reject");
