import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SecretarialTemplate } from "@/contract/secretarialTemplates";
import type { DraftValues } from "@/rules/secretarial/documents/drafts";
import { useTabState } from "@/ui/navigation/useTabState";
import { useKeepRecordOpen } from "@/ui/records/OpenRecord";

export interface DraftState {
  /** The template as it was last known: the draft goes on when somebody deletes it. */
  template?: SecretarialTemplate;
  /** None while nothing was typed. */
  values?: DraftValues;
  /** What stood there by itself, or what the last file was made of. */
  before?: DraftValues;
  /** What the registers said then. */
  said?: DraftValues;
}

/** What a screen drafts for a company. It outlives a look at another register, until another company is drafted for. */
export function useDraftState(
  screen: "resolution" | "holders",
  { id }: SecretarialCompany,
): [DraftState, (state: DraftState) => void] {
  const [{ companyId, ...state }, keep] = useTabState<DraftState & { companyId: string }>(`draft.${screen}`, {
    companyId: id,
  });
  const draft = companyId === id ? state : {};
  useKeepRecordOpen(draft.values !== undefined);
  return [draft, (next) => keep({ ...next, companyId: id })];
}
