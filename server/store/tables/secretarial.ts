import { type SecretarialCompany, secretarialCompanySchema } from "@/contract/secretarialCompanies";
import { type SecretarialDocument, secretarialDocumentSchema } from "@/contract/secretarialDocuments";
import { type SecretarialRecord, secretarialRecordSchema } from "@/contract/secretarialRecords";
import { secretarialTemplateSchema } from "@/contract/secretarialTemplates";
import { storedAs, table } from "./table";

export interface RegisterRecord extends SecretarialRecord {
  /**
   * The order in which entries were added to a company's registers, also within one import. The rules for registers
   * depend on it.
   */
  number: number;
}

export interface RegisterDocument extends SecretarialDocument {
  companyId: string;
}

export const secretarialTables = {
  /** A company's registers remain when its client is deleted. */
  secretarialCompanies: table(storedAs<Omit<SecretarialCompany, "clientName">>(secretarialCompanySchema), {
    parents: { clientId: "clients" },
    survivesParents: true,
    version: true,
    noun: "company",
    name: "name",
    indexes: ["cin"],
    unique: { cin: "CIN" },
    search: ["name", "cin"],
    order: "name",
    resource: "secretarial-companies",
  }),
  secretarialRecords: table(storedAs<RegisterRecord>(secretarialRecordSchema), {
    parents: { companyId: "secretarialCompanies" },
    version: true,
    noun: "entry",
    indexes: ["register"],
    order: "number",
    resource: "secretarial",
  }),
  /** A document's record has the same id as its file. */
  secretarialDocuments: table(storedAs<RegisterDocument>(secretarialDocumentSchema), {
    parents: { recordId: "secretarialRecords" },
    noun: "document",
    name: "fileName",
    indexes: ["companyId"],
    order: "createdAt",
    resource: "secretarial",
  }),
  /** Resolution templates of the firm, for all companies. */
  secretarialTemplates: table(secretarialTemplateSchema, {
    version: true,
    noun: "resolution template",
    name: "title",
    order: "title",
    resource: "secretarial",
  }),
};
