import { useMemo } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { today } from "@/rules/secretarial/book/dates";
import { useSecretarialDocuments, useSecretarialRecords } from "@/ui/data/secretarial";
import { useStoredSettings } from "@/ui/data/settings";
import { registerBookOf } from "./registerBook";

/** The register book of a company, once all of it is loaded. */
export function useRegisterBook(company: SecretarialCompany | undefined) {
  const records = useSecretarialRecords(company?.id);
  const documents = useSecretarialDocuments(company?.id);
  const lists = useStoredSettings();
  const day = today();
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the rules find in a book goes by the day
  const data = useMemo(
    () =>
      company && records.data && documents.data
        ? registerBookOf(company, records.data, documents.data, lists)
        : undefined,
    [company, records.data, documents.data, lists, day],
  );
  return {
    data,
    error: records.error ?? documents.error,
    isFetching: records.isFetching || documents.isFetching,
    refetch: () => Promise.all([records.refetch(), documents.refetch()]),
  };
}
