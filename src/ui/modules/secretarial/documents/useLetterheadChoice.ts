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
  /** "standard", or the id of a letterhead that the firm has designed. */
  id: string;
  setId: (id: string) => void;
  /** The contents of the selected letterhead. */
  lh: ResolvedLetterhead;
  list: readonly SavedLetterhead[];
  defaultId: string;
}

/**
 * The letterhead that is selected for a page's documents, with its contents on the date `asOf` or, without a date,
 * today. At first, the company's default letterhead is selected.
 */
export function useLetterheadChoice(
  { data }: SecretarialCompany,
  { ctx }: RegisterBook,
  asOf?: string,
): LetterheadChoice {
  const { list, defaultId } = useMemo(() => savedLetterheads(data), [data]);
  const [selectedId, setId] = useState<string>();
  const isAvailable = selectedId === STANDARD_LETTERHEAD || list.some(({ id }) => id === selectedId);
  const id = selectedId && isAvailable ? selectedId : defaultId;
  const savedLetterhead = list.find((letterhead) => letterhead.id === id);
  const lh = useMemo(() => resolveLetterhead(ctx, asOf, savedLetterhead), [ctx, asOf, savedLetterhead]);
  return { id, setId, lh, list, defaultId };
}
