import {
  type ClientAgreement,
  clientAgreementAttachmentSchema,
  clientAgreementSchema,
} from "@/contract/clientAgreements";
import { clientContactSchema } from "@/contract/clientContacts";
import { clientDocumentSchema } from "@/contract/clientDocuments";
import { type ClientNote, clientNoteSchema } from "@/contract/clientNotes";
import { clientSchema } from "@/contract/clients";
import type { ClientAssigneeRole } from "@/contract/constants/clientAssignees";
import { serverOnly, storedAs, table } from "./table";

/** Assigns a staff member to a client. */
export interface ClientAssignment {
  id: string;
  clientId: string;
  userId: string;
  role: ClientAssigneeRole;
}

export type NoteRecord = Omit<ClientNote, "author" | "authorInitials">;
export type AgreementRecord = Omit<ClientAgreement, "fileCount">;

export const clientTables = {
  clients: table(clientSchema, {
    references: { assignedTo: "staff" },
    visibility: {
      right: "clients:view",
      hasRecordsOfOtherModules: true,
      setting: "clientAccessRestriction",
      staffFields: ["assignedTo"],
      staffLinks: { clientAssignees: "userId" },
    },
    portal: "own",
    noun: "client",
    name: "businessName",
    indexes: ["clientCode", "assignedTo"],
    unique: { clientCode: "Client ID" },
    search: ["businessName", "legalName", "contactName", "clientCode", "gstin", "pan", "email", "mobile"],
    order: "businessName",
    resource: "clients",
  }),
  clientContacts: table(clientContactSchema, {
    parents: { clientId: "clients" },
    portal: "own",
    noun: "contact",
    name: ["firstName", "lastName"],
    indexes: ["email"],
    search: ["firstName", "middleName", "lastName", "email", "mobile", "din", "pan"],
    order: "firstName",
    resource: "client-contacts",
  }),
  clientAssignees: table(serverOnly<ClientAssignment>(), {
    parents: { clientId: "clients" },
    references: { userId: "staff" },
    portal: "own",
    noun: "assignment",
    indexes: ["userId"],
    order: "role",
    resource: "client-assignees",
  }),
  clientNotes: table(storedAs<NoteRecord>(clientNoteSchema), {
    parents: { clientId: "clients" },
    references: { authorId: "staff" },
    noun: "note",
    order: "-createdAt",
    resource: "client-notes",
  }),
  clientAgreements: table(storedAs<AgreementRecord>(clientAgreementSchema), {
    parents: { clientId: "clients" },
    noun: "agreement",
    name: "documentName",
    order: "-engagementStart",
    resource: "client-agreements",
  }),
  /** An attachment's record has the same id as its file. */
  clientAgreementAttachments: table(clientAgreementAttachmentSchema, {
    parents: { agreementId: "clientAgreements" },
    noun: "file",
    name: "originalName",
    order: "-createdAt",
    resource: "client-agreement-attachments",
  }),
  clientDocuments: table(clientDocumentSchema, {
    parents: { clientId: "clients" },
    portal: "own",
    noun: "document",
    name: "originalName",
    order: "-createdAt",
    resource: "client-documents",
  }),
};
