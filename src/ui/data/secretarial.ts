import { useQuery } from "@tanstack/react-query";
import type { Input } from "@/contract/registry";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { findRecordOrThrow } from "./api/ApiError";
import { callApi } from "./api/callApi";
import { fullListQuery } from "./api/fullListQuery";
import { retryOnConflict } from "./api/runningChanges";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const secretarialHttpSource = {
  /** Returns the entries of all registers, in the order in which they were added. */
  listRecords: async (companyId: string) => (await callApi("secretarial.records.list", { companyId })).items,
  /** Returns the documents attached to the records, without the files' content. */
  listDocuments: async (companyId: string) =>
    (await callApi("secretarial.documents.list", { companyId })).items,
  getDocument: (id: string) => callApi("secretarial.documents.get", { id }),
  reportPdf: async (report: Input<"secretarial.reportPdf">) =>
    (await callApi("secretarial.reportPdf", report)).base64Data,
};

/** The companies' letterheads make this list large, so it is only loaded again after a change. */
const companiesQuery = fullListQuery(["secretarialCompanies"], (options) =>
  callApi("secretarial.companies.list", {}, options),
);

const templatesQuery = fullListQuery(["secretarial", "templates"], (options) =>
  callApi("secretarial.templates.list", {}, options),
);

/** The companies whose registers the firm maintains, sorted by name. */
export const useSecretarialCompanies = () => useQuery(companiesQuery);
/** The firm's own templates for resolutions, sorted by title. */
export const useSecretarialTemplates = () => useQuery(templatesQuery);
export const useSecretarialRecords = (companyId?: string) =>
  useQueryById(["secretarial", "records"], secretarialHttpSource.listRecords, companyId);
export const useSecretarialDocuments = (companyId?: string) =>
  useQueryById(["secretarial", "documents"], secretarialHttpSource.listDocuments, companyId);

export const readSecretarialDocument = secretarialHttpSource.getDocument;
export const createSecretarialPdf = secretarialHttpSource.reportPdf;

// Load the latest stored version of a record, for when another user has changed it.
export const readSecretarialCompany = async (id: string) =>
  findRecordOrThrow((await callApi("secretarial.companies.list", {})).items, id);
export const readSecretarialTemplate = async (id: string) =>
  findRecordOrThrow((await callApi("secretarial.templates.list", {})).items, id);
export const readSecretarialRecord = async (companyId: string, id: string) =>
  findRecordOrThrow(await secretarialHttpSource.listRecords(companyId), id);

interface CompanyDataChange {
  company: SecretarialCompany;
  change: (stored: SecretarialCompany["data"]) => SecretarialCompany["data"];
}

export const useCreateSecretarialCompany = () => useApiMutation("secretarial.companies.create");
export const useUpdateSecretarialCompany = () => useApiMutation("secretarial.companies.update");
/** Applies a change to the latest stored `data` of a company. */
export const useChangeSecretarialCompanyData = () =>
  useApiMutation("secretarial.companies.update", (send, { company, change }: CompanyDataChange) =>
    retryOnConflict(
      company,
      () => readSecretarialCompany(company.id),
      ({ id, version, data }) => send({ id, version, data: change(data) }),
    ),
  );
export const useLinkSecretarialCompanyClient = () => useApiMutation("secretarial.companies.linkClient");
export const useDeleteSecretarialCompany = () => useApiMutation("secretarial.companies.delete", sendId);
export const useImportSecretarialCompany = () => useApiMutation("secretarial.companies.import");

export const useCreateSecretarialRecord = () => useApiMutation("secretarial.records.create");
export const useUpdateSecretarialRecord = () => useApiMutation("secretarial.records.update");
export const useDeleteSecretarialRecord = () => useApiMutation("secretarial.records.delete", sendId);

export const useUploadSecretarialDocument = () => useApiMutation("secretarial.documents.upload");
export const useDeleteSecretarialDocument = () => useApiMutation("secretarial.documents.delete", sendId);

export const useCreateSecretarialTemplate = () => useApiMutation("secretarial.templates.create");
export const useUpdateSecretarialTemplate = () => useApiMutation("secretarial.templates.update");
export const useDeleteSecretarialTemplate = () => useApiMutation("secretarial.templates.delete", sendId);
