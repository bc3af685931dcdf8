import { useQuery } from "@tanstack/react-query";
import type { SprintPlannerEntry } from "@/contract/sprintPlanner";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

const sprintPlannerHttpSource = {
  listByDate: async (date: string) => (await callApi("sprintPlanner.listByDate", { date })).items,
  listRange: async (days: { from: string; to: string }) =>
    (await callApi("sprintPlanner.listRange", days)).items,
};

/** What is planned for a day. What is `known` of it shows until it is read. */
export const useSprintPlannerByDate = (date: string, known?: SprintPlannerEntry[]) =>
  useQuery({
    queryKey: ["sprintPlanner", "byDate", date],
    queryFn: () => sprintPlannerHttpSource.listByDate(date),
    placeholderData: known,
  });

/** What is planned from day to day. */
export const useSprintPlannerRange = (from: string, to: string) =>
  useQuery({
    queryKey: ["sprintPlanner", "range", from, to],
    queryFn: () => sprintPlannerHttpSource.listRange({ from, to }),
  });

export const useAddSprintPlannerEntries = () => useChange("sprintPlanner.addEntries");
export const useRemoveSprintPlannerEntry = () => useChange("sprintPlanner.remove", byId);
