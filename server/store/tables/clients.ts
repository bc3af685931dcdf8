import type { ClientAssigneeRole } from "@/contract/choices/clientAssignees";
import {
  type ClientAgreement,
  clientAgreementAttachmentSchema,
  clientAgreementSchema,
} from "@/contract/clientAgreements";
import { clientContactSchema } from "@/contract/clientContacts";
import { clientDocumentSchema } from "@/contract/clientDocuments";
import { type ClientNote, clientNoteSchema } from "@/contract/clientNotes";
import { clientSchema } from "@/contract/clients";
import { own, shownAs, table } from "./table";

/** A member of the staff who works for a client. */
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
    refers: { assignedTo: "staff" },
    sight: {
      right: "clients:view",
      holdsOthers: true,
      setting: "clientAccessRestriction",
      people: ["assignedTo"],
      through: { clientAssignees: "userId" },
    },
    portal: "own",
    noun: "client",
    name: "businessName",
    find: ["clientCode", "assignedTo"],
    unique: { clientCode: "Client ID" },
    search: ["businessName", "legalName", "contactName", "clientCode", "gstin", "pan", "email", "mobile"],
    order: "businessName",
    resource: "clients",
  }),
  clientContacts: table(clientContactSchema, {
    of: { clientId: "clients" },
    portal: "own",
    noun: "contact",
    name: ["firstName", "lastName"],
    find: ["email"],
    search: ["firstName", "middleName", "lastName", "email", "mobile", "din", "pan"],
    order: "firstName",
    resource: "client-contacts",
  }),
  clientAssignees: table(own<ClientAssignment>(), {
    of: { clientId: "clients" },
    refers: { userId: "staff" },
    portal: "own",
    noun: "assignment",
    find: ["userId"],
    order: "role",
    resource: "client-assignees",
  }),
  clientNotes: table(shownAs<NoteRecord>(clientNoteSchema), {
    of: { clientId: "clients" },
    refers: { authorId: "staff" },
    noun: "note",
    order: "-createdAt",
    resource: "client-notes",
  }),
  clientAgreements: table(shownAs<AgreementRecord>(clientAgreementSchema), {
    of: { clientId: "clients" },
    noun: "agreement",
    name: "documentName",
    order: "-engagementStart",
    resource: "client-agreements",
  }),
  /** The record of a file has the file's id. */
  clientAgreementAttachments: table(clientAgreementAttachmentSchema, {
    of: { agreementId: "clientAgreements" },
    noun: "file",
    name: "originalName",
    order: "-createdAt",
    resource: "client-agreement-attachments",
  }),
  clientDocuments: table(clientDocumentSchema, {
    of: { clientId: "clients" },
    portal: "own",
    noun: "document",
    name: "originalName",
    order: "-createdAt",
    resource: "client-documents",
  }),
};
