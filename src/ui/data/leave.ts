import { useQuery } from "@tanstack/react-query";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useListByMember } from "./api/useListByMember";

const leaveHttpSource = {
  list: async (query: RendererInput<"leave.list">) => (await callApi("leave.list", query)).items,
  balances: (query: RendererInput<"leave.balances">) => callApi("leave.balances", query),
};

/** The leave requests of one staff member, or of all whom the user may see. */
export const useLeaveList = (query: RendererInput<"leave.list"> = {}) =>
  useListByMember("leave", leaveHttpSource.list, query);

/** Defaults to the user's own balances of the current year. */
export const useLeaveBalances = (query: RendererInput<"leave.balances"> = {}) =>
  useQuery({ queryKey: ["leave", "balances", query], queryFn: () => leaveHttpSource.balances(query) });

export const useRequestLeave = () => useApiMutation("leave.create");
export const useApproveLeave = () => useApiMutation("leave.approve", sendId);
export const useRejectLeave = () => useApiMutation("leave.reject");
/** For staff members who withdraw their own request. */
export const useCancelLeave = () => useApiMutation("leave.cancel", sendId);
