import { useMemo } from "react";
import { compareNames } from "@/ui/kit/text";

/** Records of the same client keep their order. */
export const useSortedByClientName = <T extends { clientName: string }>(records: readonly T[] | undefined) =>
  useMemo(() => records?.toSorted((one, other) => compareNames(one.clientName, other.clientName)), [records]);
