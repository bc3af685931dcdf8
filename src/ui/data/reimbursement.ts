import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";
import { usePeopleList } from "./engine/usePeopleList";

const reimbursementHttpSource = {
  list: async (query: PageInput<"reimbursement.list">) => (await callApi("reimbursement.list", query)).items,
  create: (input: PageInput<"reimbursement.create">) => callApi("reimbursement.create", input),
  approve: (id: string) => callApi("reimbursement.approve", { id }),
  reject: (input: PageInput<"reimbursement.reject">) => callApi("reimbursement.reject", input),
};

/** The claims of one member, or of all whom the user may see. */
export const useReimbursementList = (query: PageInput<"reimbursement.list"> = {}) =>
  usePeopleList("reimbursement", reimbursementHttpSource.list, query);

export const useRequestReimbursement = () => useChange(reimbursementHttpSource.create, "reimbursement");
export const useApproveReimbursement = () => useChange(reimbursementHttpSource.approve, "reimbursement");
export const useRejectReimbursement = () => useChange(reimbursementHttpSource.reject, "reimbursement");
