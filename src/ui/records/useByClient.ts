import { useMemo } from "react";
import { compareNames } from "@/ui/kit/words";

/** By the clients' names. What one client has keeps its order. */
export const useByClient = <T extends { clientName: string }>(records: readonly T[] | undefined) =>
  useMemo(() => records?.toSorted((one, other) => compareNames(one.clientName, other.clientName)), [records]);
