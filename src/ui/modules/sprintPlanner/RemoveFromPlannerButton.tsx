import type { ComponentProps } from "react";
import { Button } from "@/ui/kit/Button";
import { useSaving } from "@/ui/records/useSaving";

interface RemoveFromPlannerButtonProps extends Omit<ComponentProps<typeof Button>, "onClick" | "disabled"> {
  onRemove: () => Promise<unknown>;
}

/** Removes a task from the plan. Each button saves on its own, so that several tasks can be removed quickly. */
export function RemoveFromPlannerButton({ onRemove, ...button }: RemoveFromPlannerButtonProps) {
  const { save, isSaving } = useSaving(onRemove, { errorTitle: "Could not remove from planner" });
  return <Button {...button} disabled={isSaving} onClick={() => save()} />;
}
