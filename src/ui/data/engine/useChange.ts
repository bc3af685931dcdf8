import { useMutation } from "@tanstack/react-query";
import type { LiveResource } from "@/contract/choices/liveResources";
import { showChange } from "./liveRefresh";

interface ChangeOptions {
  /** Whether the change counts as running until the resource's own list shows it. It does unless said otherwise. */
  isAwaited?: boolean;
}

/** A change of the server's data. What it may show in loads again, as it does for everybody else. */
export const useChange = <Input = void, Result = unknown>(
  change: (input: Input) => Promise<Result>,
  resource: LiveResource,
  { isAwaited = true }: ChangeOptions = {},
) =>
  useMutation({
    mutationFn: change,
    onSuccess: () => {
      const shown = showChange(resource);
      return isAwaited ? shown : undefined;
    },
  });
