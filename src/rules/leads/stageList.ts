import { nextOptionColor, type StageOption } from "@/contract/constants/settings";

type Stages = readonly StageOption[];

/** The stages that users can reorder: from the index `start` up to, but not including, `end`. */
export function reorderableRange(stages: Stages): [start: number, end: number] {
  const first = stages.findIndex(({ pinned }) => !pinned);
  const start = first < 0 ? stages.length : first;
  return [start, Math.max(start, stages.findLastIndex(({ pinned }) => !pinned) + 1)];
}

const findStageIndex = (stages: Stages, label: string) => stages.findIndex((stage) => stage.label === label);

/** Moves a stage to the place of another. Pinned stages can't be moved or replaced. */
export function moveStage<List extends Stages>(
  stages: List,
  label: string,
  target: string,
): List | StageOption[] {
  const [from, to] = [findStageIndex(stages, label), findStageIndex(stages, target)];
  const [start, end] = reorderableRange(stages);
  const canMove =
    from !== to && [from, to].every((place) => start <= place && place < end && !stages[place].pinned);
  return canMove ? stages.toSpliced(from, 1).toSpliced(to, 0, stages[from]) : stages;
}

/** Moves a stage of the stored list behind the same stage as in `order`, the order that the user sees. */
export function applyStagePosition(stages: StageOption[], label: string, order: Stages): StageOption[] {
  const movedStage = stages[findStageIndex(stages, label)];
  const stageAbove = order[findStageIndex(order, label) - 1];
  const otherStages = stages.filter((stage) => stage !== movedStage);
  const newIndex = stageAbove ? findStageIndex(otherStages, stageAbove.label) + 1 : 0;
  // Another user has deleted the stage or the one above it.
  if (!movedStage || (stageAbove && newIndex === 0)) return stages;
  return otherStages.toSpliced(newIndex, 0, movedStage);
}

export const addStage = (stages: StageOption[], label: string): StageOption[] =>
  findStageIndex(stages, label) < 0
    ? [...stages, { label, color: nextOptionColor(stages.length), pinned: false }]
    : stages;

export const renameStage = (stages: StageOption[], label: string, newLabel: string): StageOption[] =>
  findStageIndex(stages, newLabel) < 0
    ? stages.map((stage) => (stage.label === label ? { ...stage, label: newLabel } : stage))
    : stages;
