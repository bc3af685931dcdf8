import { useMemo } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { useSecretarialDocuments, useSecretarialRecords } from "@/ui/data/secretarial";
import { useStoredSettings } from "@/ui/data/settings";
import { useToday } from "@/ui/kit/useToday";
import { registerBookOf } from "./registerBook";

/** The register book of a company, once all of it is loaded. */
export function useRegisterBook(company: SecretarialCompany | undefined) {
  const records = useSecretarialRecords(company?.id);
  const documents = useSecretarialDocuments(company?.id);
  const lists = useStoredSettings();
  const today = useToday();
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the rules find in a book goes by the day
  const data = useMemo(
    () =>
      company && records.data && documents.data
        ? registerBookOf(company, records.data, documents.data, lists)
        : undefined,
    [company, records.data, documents.data, lists, today],
  );
  return {
    data,
    error: records.error ?? documents.error,
    isFetching: records.isFetching || documents.isFetching,
    refetch: () => Promise.all([records.refetch(), documents.refetch()]),
  };
}
