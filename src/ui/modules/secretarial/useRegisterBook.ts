import { useMemo } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { useSecretarialDocuments, useSecretarialRecords } from "@/ui/data/secretarial";
import { useStoredSettings } from "@/ui/data/settings";
import { useToday } from "@/ui/kit/useToday";
import { createRegisterBook } from "./registerBook";

/** Loads the data of a company's registers. `data` is undefined until everything is loaded. */
export function useRegisterBook(company: SecretarialCompany | undefined) {
  const records = useSecretarialRecords(company?.id);
  const documents = useSecretarialDocuments(company?.id);
  const settings = useStoredSettings();
  const today = useToday();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rules cache results that depend on the date
  const book = useMemo(
    () =>
      company && records.data && documents.data
        ? createRegisterBook(company, records.data, documents.data, settings)
        : undefined,
    [company, records.data, documents.data, settings, today],
  );
  return {
    data: book,
    error: records.error ?? documents.error,
    isFetching: records.isFetching || documents.isFetching,
    refetch: () => Promise.all([records.refetch(), documents.refetch()]),
  };
}
