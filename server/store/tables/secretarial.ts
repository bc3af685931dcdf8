import { type SecretarialCompany, secretarialCompanySchema } from "@/contract/secretarialCompanies";
import { type SecretarialDocument, secretarialDocumentSchema } from "@/contract/secretarialDocuments";
import { type SecretarialRecord, secretarialRecordSchema } from "@/contract/secretarialRecords";
import { secretarialTemplateSchema } from "@/contract/secretarialTemplates";
import { shownAs, table } from "./table";

export interface RegisterRecord extends SecretarialRecord {
  /** Runs through a company's registers: their rules go by which entry came first, also within one import. */
  number: number;
}

export interface RegisterDocument extends SecretarialDocument {
  companyId: string;
}

export const secretarialTables = {
  /** A company keeps its books when the firm no longer works for it. */
  secretarialCompanies: table(shownAs<Omit<SecretarialCompany, "clientName">>(secretarialCompanySchema), {
    of: { clientId: "clients" },
    outlives: true,
    version: true,
    noun: "company",
    name: "name",
    find: ["cin"],
    unique: { cin: "CIN" },
    search: ["name", "cin"],
    order: "name",
    resource: "secretarial-companies",
  }),
  secretarialRecords: table(shownAs<RegisterRecord>(secretarialRecordSchema), {
    of: { companyId: "secretarialCompanies" },
    version: true,
    noun: "entry",
    find: ["register"],
    order: "number",
    resource: "secretarial",
  }),
  /** The record of a file has the file's id. */
  secretarialDocuments: table(shownAs<RegisterDocument>(secretarialDocumentSchema), {
    of: { recordId: "secretarialRecords" },
    noun: "document",
    name: "fileName",
    find: ["companyId"],
    order: "createdAt",
    resource: "secretarial",
  }),
  /** The firm's own, for all its companies. */
  secretarialTemplates: table(secretarialTemplateSchema, {
    version: true,
    noun: "resolution template",
    name: "title",
    order: "title",
    resource: "secretarial",
  }),
};
