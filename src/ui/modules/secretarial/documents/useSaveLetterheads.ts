import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SavedLetterhead } from "@/contract/secretarialLetterheads";
import { savedLetterheads } from "@/rules/secretarial/documents/letterheads";
import { useChangeSecretarialCompanyData, useUpdateSecretarialCompany } from "@/ui/data/secretarial";

interface Letterheads {
  list: readonly SavedLetterhead[];
  /** If the id isn't in the list, the standard letterhead is the default. */
  defaultId: string;
}
type LetterheadsChange = (stored: Letterheads) => Letterheads;

/** Returns the company's data with the changed letterheads. */
function applyLetterheadsChange(
  data: SecretarialCompany["data"],
  change: LetterheadsChange,
): SecretarialCompany["data"] {
  const { defaultLetterhead: _before, ...others } = data;
  const { list, defaultId } = change(savedLetterheads(data));
  const isListed = list.some(({ id }) => id === defaultId);
  return { ...others, letterheads: list, ...(isListed && { defaultLetterhead: defaultId }) };
}

/**
 * Returns a function that changes a company's letterheads. It applies the change to the latest stored letterheads. With
 * `baseCompany`, the server refuses the change if the company is newer than this version.
 */
export function useSaveLetterheads(company: SecretarialCompany) {
  const changeData = useChangeSecretarialCompanyData().mutateAsync;
  const update = useUpdateSecretarialCompany().mutateAsync;
  return (change: LetterheadsChange, baseCompany?: SecretarialCompany) =>
    baseCompany
      ? update({
          id: baseCompany.id,
          version: baseCompany.version,
          data: applyLetterheadsChange(baseCompany.data, change),
        })
      : changeData({ company, change: (data) => applyLetterheadsChange(data, change) });
}
