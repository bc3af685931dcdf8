import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SecretarialTemplate } from "@/contract/secretarialTemplates";
import type { DraftValues } from "@/rules/secretarial/documents/drafts";
import { useTabState } from "@/ui/navigation/useTabState";
import { useKeepRecordOpen } from "@/ui/records/OpenRecord";

export interface DraftState {
  /**
   * The template of the draft. It's stored here, so that the user can finish the draft after the template was deleted.
   */
  template?: SecretarialTemplate;
  /** The values in the form. Undefined until the user changes one. */
  values?: DraftValues;
  /** The initial values or, after a download, those in the file. The draft is unsaved if `values` are different. */
  before?: DraftValues;
  /** The values that the registers had when the user last changed the draft. */
  registerValues?: DraftValues;
}

/**
 * The draft of a company's document. It is kept when the user leaves the page, until they write the same document for
 * another company.
 */
export function useDraftState(
  screen: "resolution" | "holders",
  { id }: SecretarialCompany,
): [DraftState, (state: DraftState) => void] {
  const [{ companyId, ...state }, setState] = useTabState<DraftState & { companyId: string }>(
    `draft.${screen}`,
    {
      companyId: id,
    },
  );
  const draft = companyId === id ? state : {};
  useKeepRecordOpen(draft.values !== undefined);
  return [draft, (next) => setState({ ...next, companyId: id })];
}
