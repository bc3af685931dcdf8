import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SavedLetterhead } from "@/contract/secretarialLetterheads";
import { savedLetterheads } from "@/rules/secretarial/documents/letterheads";
import { useChangeSecretarialCompanyData, useUpdateSecretarialCompany } from "@/ui/data/secretarial";

interface Letterheads {
  list: readonly SavedLetterhead[];
  /** One that isn't in the list leaves the standard letterhead as the default. */
  defaultId: string;
}
type Change = (stored: Letterheads) => Letterheads;

/** What is kept with a company, with other letterheads. */
function withLetterheads(data: SecretarialCompany["data"], change: Change): SecretarialCompany["data"] {
  const { defaultLetterhead: _before, ...others } = data;
  const { list, defaultId } = change(savedLetterheads(data));
  const isListed = list.some(({ id }) => id === defaultId);
  return { ...others, letterheads: list, ...(isListed && { defaultLetterhead: defaultId }) };
}

/** Changes a company's letterheads as they stand by then, or only as the user has seen them. */
export function useSaveLetterheads(company: SecretarialCompany) {
  const changeData = useChangeSecretarialCompanyData().mutateAsync;
  const update = useUpdateSecretarialCompany().mutateAsync;
  return (change: Change, seen?: SecretarialCompany) =>
    seen
      ? update({ id: seen.id, version: seen.version, data: withLetterheads(seen.data, change) })
      : changeData({ company, change: (data) => withLetterheads(data, change) });
}
