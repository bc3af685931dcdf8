import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";
import { usePeopleList } from "./engine/usePeopleList";

const attendanceRegularizationHttpSource = {
  list: async (query: PageInput<"attendanceRegularization.list">) =>
    (await callApi("attendanceRegularization.list", query)).items,
};

/** Requests to correct a day's punches: one member's, or of all whom the user may see. */
export const useRegularizationList = (query: PageInput<"attendanceRegularization.list"> = {}) =>
  usePeopleList("attendanceRegularization", attendanceRegularizationHttpSource.list, query);

export const useRequestRegularization = () => useChange("attendanceRegularization.create");
export const useApproveRegularization = () => useChange("attendanceRegularization.approve", byId);
export const useRejectRegularization = () => useChange("attendanceRegularization.reject");
