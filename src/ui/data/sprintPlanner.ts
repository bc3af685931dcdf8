import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import type { SprintPlannerEntry } from "@/contract/sprintPlanner";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";

const sprintPlannerHttpSource = {
  listByDate: async (date: string) => (await callApi("sprintPlanner.listByDate", { date })).items,
  listRange: async (days: { from: string; to: string }) =>
    (await callApi("sprintPlanner.listRange", days)).items,
  addEntries: (input: PageInput<"sprintPlanner.addEntries">) => callApi("sprintPlanner.addEntries", input),
  remove: (id: string) => callApi("sprintPlanner.remove", { id }),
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

export const useAddSprintPlannerEntries = () =>
  useChange(sprintPlannerHttpSource.addEntries, "sprint-planner");
export const useRemoveSprintPlannerEntry = () => useChange(sprintPlannerHttpSource.remove, "sprint-planner");
