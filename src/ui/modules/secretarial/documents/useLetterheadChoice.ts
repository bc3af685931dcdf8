import { useMemo, useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SavedLetterhead } from "@/contract/secretarialLetterheads";
import {
  type ResolvedLetterhead,
  resolveLetterhead,
  STANDARD_LETTERHEAD,
  savedLetterheads,
} from "@/rules/secretarial/documents/letterheads";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";

export interface LetterheadChoice {
  /** "standard", or that of one that the firm has designed. */
  id: string;
  setId: (id: string) => void;
  /** The chosen one, as it is printed. */
  lh: ResolvedLetterhead;
  list: readonly SavedLetterhead[];
  defaultId: string;
}

/**
 * The letterhead of a screen's documents on a day, which is today unless told. It begins with the company's default.
 */
export function useLetterheadChoice(
  { data }: SecretarialCompany,
  { ctx }: RegisterBook,
  asOf?: string,
): LetterheadChoice {
  const { list, defaultId } = useMemo(() => savedLetterheads(data), [data]);
  const [picked, setId] = useState<string>();
  const isThere = picked === STANDARD_LETTERHEAD || list.some(({ id }) => id === picked);
  const id = picked && isThere ? picked : defaultId;
  const saved = list.find((letterhead) => letterhead.id === id);
  const lh = useMemo(() => resolveLetterhead(ctx, asOf, saved), [ctx, asOf, saved]);
  return { id, setId, lh, list, defaultId };
}
