import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";
import { usePeopleList } from "./engine/usePeopleList";

const attendanceRegularizationHttpSource = {
  list: async (query: PageInput<"attendanceRegularization.list">) =>
    (await callApi("attendanceRegularization.list", query)).items,
  create: (input: PageInput<"attendanceRegularization.create">) =>
    callApi("attendanceRegularization.create", input),
  approve: (id: string) => callApi("attendanceRegularization.approve", { id }),
  reject: (input: PageInput<"attendanceRegularization.reject">) =>
    callApi("attendanceRegularization.reject", input),
};

/** Requests to correct a day's punches: one member's, or of all whom the user may see. */
export const useRegularizationList = (query: PageInput<"attendanceRegularization.list"> = {}) =>
  usePeopleList("attendanceRegularization", attendanceRegularizationHttpSource.list, query);

export const useRequestRegularization = () =>
  useChange(attendanceRegularizationHttpSource.create, "attendance");
export const useApproveRegularization = () =>
  useChange(attendanceRegularizationHttpSource.approve, "attendance");
export const useRejectRegularization = () =>
  useChange(attendanceRegularizationHttpSource.reject, "attendance");
