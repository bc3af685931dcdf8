import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const list = async (taskId: string) => (await callApi("taskComments.list", { taskId })).items;

export const useTaskComments = (taskId: string) => useById(["taskComments"], list, taskId);

export const useCreateTaskComment = (taskId: string) =>
  useChange((body: string) => callApi("taskComments.create", { taskId, body }), "task-comments");
export const useSetTaskCommentPinned = () =>
  useChange(
    (pin: { id: string; pinned: boolean }) => callApi("taskComments.setPinned", pin),
    "task-comments",
  );
