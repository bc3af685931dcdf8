import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SavedLetterhead } from "@/contract/secretarialLetterheads";
import { useUpdateSecretarialCompany } from "@/ui/data/secretarial";

interface Letterheads {
  list: readonly SavedLetterhead[];
  /** One that isn't in the list leaves the standard letterhead as the default. */
  defaultId: string;
  /** The company's version on which the change was made. */
  version?: number;
}

/** Writes all letterheads of a company, beside whatever else is kept with it. */
export function useSaveLetterheads({ id, data, ...company }: SecretarialCompany) {
  const update = useUpdateSecretarialCompany();
  return ({ list, defaultId, version = company.version }: Letterheads) => {
    const { defaultLetterhead, ...others } = data;
    const isListed = list.some((letterhead) => letterhead.id === defaultId);
    return update.mutateAsync({
      id,
      version,
      data: { ...others, letterheads: list, ...(isListed && { defaultLetterhead: defaultId }) },
    });
  };
}
