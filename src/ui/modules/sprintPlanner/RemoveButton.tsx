import type { ComponentProps } from "react";
import { Button } from "@/ui/kit/Button";
import { useSaving } from "@/ui/records/useSaving";

interface RemoveButtonProps extends Omit<ComponentProps<typeof Button>, "onClick" | "disabled"> {
  onRemove: () => Promise<unknown>;
}

/** Takes one task off the plan. Each saves by itself: several go in a moment. */
export function RemoveButton({ onRemove, ...button }: RemoveButtonProps) {
  const { save, isSaving } = useSaving(onRemove, { errorTitle: "Could not remove from planner" });
  return <Button {...button} disabled={isSaving} onClick={() => save()} />;
}
