import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useListByMember } from "./api/useListByMember";

const attendanceRegularizationHttpSource = {
  list: async (query: RendererInput<"attendanceRegularization.list">) =>
    (await callApi("attendanceRegularization.list", query)).items,
};

/** The requests to correct punch times: of one staff member, or of all whom the user may see. */
export const useRegularizationList = (query: RendererInput<"attendanceRegularization.list"> = {}) =>
  useListByMember("attendanceRegularization", attendanceRegularizationHttpSource.list, query);

export const useRequestRegularization = () => useApiMutation("attendanceRegularization.create");
export const useApproveRegularization = () => useApiMutation("attendanceRegularization.approve", sendId);
export const useRejectRegularization = () => useApiMutation("attendanceRegularization.reject");
