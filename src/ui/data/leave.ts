import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";
import { usePeopleList } from "./engine/usePeopleList";

const leaveHttpSource = {
  list: async (query: PageInput<"leave.list">) => (await callApi("leave.list", query)).items,
  balances: (query: PageInput<"leave.balances">) => callApi("leave.balances", query),
};

/** The leave requests of one member, or of all whom the user may see. */
export const useLeaveList = (query: PageInput<"leave.list"> = {}) =>
  usePeopleList("leave", leaveHttpSource.list, query);

/** The user's own days, unless a member is named; of this year, unless another is. */
export const useLeaveBalances = (query: PageInput<"leave.balances"> = {}) =>
  useQuery({ queryKey: ["leave", "balances", query], queryFn: () => leaveHttpSource.balances(query) });

export const useRequestLeave = () => useChange("leave.create");
export const useApproveLeave = () => useChange("leave.approve", byId);
export const useRejectLeave = () => useChange("leave.reject");
/** The requester withdraws it. */
export const useCancelLeave = () => useChange("leave.cancel", byId);
