import { useQuery } from "@tanstack/react-query";
import type { SprintPlannerEntry } from "@/contract/sprintPlanner";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

const sprintPlannerHttpSource = {
  listByDate: async (date: string) => (await callApi("sprintPlanner.listByDate", { date })).items,
  listRange: async (days: { from: string; to: string }) =>
    (await callApi("sprintPlanner.listRange", days)).items,
};

/** The tasks planned for a day. While they load, `placeholderEntries` are shown. */
export const useSprintPlannerByDate = (date: string, placeholderEntries?: SprintPlannerEntry[]) =>
  useQuery({
    queryKey: ["sprintPlanner", "byDate", date],
    queryFn: () => sprintPlannerHttpSource.listByDate(date),
    placeholderData: placeholderEntries,
  });

/** The tasks planned in a date range. */
export const useSprintPlannerRange = (from: string, to: string) =>
  useQuery({
    queryKey: ["sprintPlanner", "range", from, to],
    queryFn: () => sprintPlannerHttpSource.listRange({ from, to }),
  });

export const useAddSprintPlannerEntries = () => useApiMutation("sprintPlanner.addEntries");
export const useRemoveSprintPlannerEntry = () => useApiMutation("sprintPlanner.remove", sendId);
