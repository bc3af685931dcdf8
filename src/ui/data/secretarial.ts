import { useQuery } from "@tanstack/react-query";
import type { Input } from "@/contract/registry";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { recordIn } from "./engine/ApiError";
import { callApi } from "./engine/callApi";
import { onNewest } from "./engine/underWay";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";
import { wholeList } from "./engine/wholeList";

const secretarialHttpSource = {
  /** The entries of all registers, in the order in which they were recorded. */
  listRecords: async (companyId: string) => (await callApi("secretarial.records.list", { companyId })).items,
  /** What is attached to them, without the files themselves. */
  listDocuments: async (companyId: string) =>
    (await callApi("secretarial.documents.list", { companyId })).items,
  getDocument: (id: string) => callApi("secretarial.documents.get", { id }),
  reportPdf: async (report: Input<"secretarial.reportPdf">) =>
    (await callApi("secretarial.reportPdf", report)).base64Data,
};

/** Their letterheads make them large: they load again only when one of them has changed. */
const companiesQuery = wholeList(["secretarialCompanies"], (held) =>
  callApi("secretarial.companies.list", {}, held),
);

const templatesQuery = wholeList(["secretarial", "templates"], (held) =>
  callApi("secretarial.templates.list", {}, held),
);

/** The companies whose registers the firm keeps, by name. */
export const useSecretarialCompanies = () => useQuery(companiesQuery);
/** The firm's own resolutions, by title. */
export const useSecretarialTemplates = () => useQuery(templatesQuery);
export const useSecretarialRecords = (companyId?: string) =>
  useById(["secretarial", "records"], secretarialHttpSource.listRecords, companyId);
export const useSecretarialDocuments = (companyId?: string) =>
  useById(["secretarial", "documents"], secretarialHttpSource.listDocuments, companyId);

export const readSecretarialDocument = secretarialHttpSource.getDocument;
export const drawSecretarialPdf = secretarialHttpSource.reportPdf;

// As they stand by now, when a colleague has changed them.
export const readSecretarialCompany = async (id: string) =>
  recordIn((await callApi("secretarial.companies.list", {})).items, id);
export const readSecretarialTemplate = async (id: string) =>
  recordIn((await callApi("secretarial.templates.list", {})).items, id);
export const readSecretarialRecord = async (companyId: string, id: string) =>
  recordIn(await secretarialHttpSource.listRecords(companyId), id);

interface CompanyDataChange {
  company: SecretarialCompany;
  change: (stored: SecretarialCompany["data"]) => SecretarialCompany["data"];
}

export const useCreateSecretarialCompany = () => useChange("secretarial.companies.create");
export const useUpdateSecretarialCompany = () => useChange("secretarial.companies.update");
/** Changes what is kept with a company beside its own fields, as it stands by then. */
export const useChangeSecretarialCompanyData = () =>
  useChange("secretarial.companies.update", (send, { company, change }: CompanyDataChange) =>
    onNewest(
      company,
      () => readSecretarialCompany(company.id),
      ({ id, version, data }) => send({ id, version, data: change(data) }),
    ),
  );
export const useLinkSecretarialCompanyClient = () => useChange("secretarial.companies.linkClient");
export const useDeleteSecretarialCompany = () => useChange("secretarial.companies.delete", byId);
export const useImportSecretarialCompany = () => useChange("secretarial.companies.import");

export const useCreateSecretarialRecord = () => useChange("secretarial.records.create");
export const useUpdateSecretarialRecord = () => useChange("secretarial.records.update");
export const useDeleteSecretarialRecord = () => useChange("secretarial.records.delete", byId);

export const useUploadSecretarialDocument = () => useChange("secretarial.documents.upload");
export const useDeleteSecretarialDocument = () => useChange("secretarial.documents.delete", byId);

export const useCreateSecretarialTemplate = () => useChange("secretarial.templates.create");
export const useUpdateSecretarialTemplate = () => useChange("secretarial.templates.update");
export const useDeleteSecretarialTemplate = () => useChange("secretarial.templates.delete", byId);
