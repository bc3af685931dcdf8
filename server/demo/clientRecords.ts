import { randomUUID } from "node:crypto";
import type { DemoFirm } from "./demoFirm";
import { RETAINER_SERVICE } from "./enrollments";
import { toWorkingDay } from "./holidays";
import { createLetterPdf } from "./plainPdf";
import { OWNER } from "./staff";
import { TASK_HISTORY_DAYS } from "./tasks";

const DAY_MS = 24 * 60 * 60 * 1000;

const NOTES: [author: string, body: string][] = [
  ["Nisha Kulkarni", "Prefers calls after 4 pm. The accountant reads the mails first."],
  [OWNER.name, "Agreed on the phone: the fee stays as it is until March, then we look at it again."],
  [
    "Tanvi Menon",
    "The purchase invoices came late again.\nFrom now on the accountant sends them by the 5th.",
  ],
  ["Sameer Dutta", "Plans to buy machinery this year. Talk about the depreciation before they pay."],
  ["Ananya Prabhu", "They have a new accountant. The old one still answers questions."],
];

interface AgreementTerms {
  status: string;
  end?: string;
  billingFrequency: string;
  retainerFee?: number;
}

/** Creates agreements, notes and documents for each client. */
export function fillClientRecords({ records, dayFromToday, timestampAt, getStaffMember }: DemoFirm): void {
  const savePdf = (fileName: string, content: Buffer) =>
    records.files.save({ fileName, mimeType: "application/pdf", base64Data: content.toString("base64") });

  const retainerService = records.find("services", { name: RETAINER_SERVICE });
  const monthlyFees = new Map(
    records
      .list("clientServiceEnrollments", { serviceId: retainerService?.id ?? "" })
      .map(({ clientId, fee }) => [clientId, fee ?? retainerService?.fee]),
  );

  const auditService = records.find("services", { name: "Statutory Audit" });
  const auditEnrollments = records.list("clientServiceEnrollments", { serviceId: auditService?.id ?? "" });
  const auditedClientIds = new Set(auditEnrollments.map(({ clientId }) => clientId));

  for (const [clientIndex, client] of records.list("clients").entries()) {
    const { id: clientId, businessName, status, createdAt } = client;
    /** Returns a timestamp some days after the client was added, but not later than yesterday. */
    const timestampAfterCreation = (days: number) =>
      [new Date(Date.parse(createdAt) + days * DAY_MS).toISOString(), timestampAt(-1, "18:10")].sort()[0];

    const addAgreement = (documentName: string, terms: AgreementTerms) => {
      const { end: engagementEnd, ...otherTerms } = terms;
      const agreement = records.write("clientAgreements", {
        id: randomUUID(),
        clientId,
        documentName,
        engagementStart: createdAt.slice(0, 10),
        engagementEnd,
        createdAt,
        updatedAt: createdAt,
        ...otherTerms,
      });
      const letter = createLetterPdf(documentName, [businessName, `From ${agreement.engagementStart}`]);
      const file = { ...savePdf(`${documentName}.pdf`, letter), agreementId: agreement.id, createdAt };
      records.write("clientAgreementAttachments", file);
    };
    const terminatedOn =
      status === "Active" ? undefined : toWorkingDay(dayFromToday(-TASK_HISTORY_DAYS - 5 - clientIndex), -1);
    addAgreement("Accounts and compliance", {
      status: terminatedOn ? "Terminated" : "Active",
      end: terminatedOn,
      billingFrequency: monthlyFees.has(clientId) ? "Monthly" : "Quarterly",
      retainerFee: monthlyFees.get(clientId),
    });
    // These audit agreements have expired, and haven't been renewed yet.
    const auditEnd = toWorkingDay(dayFromToday(-20 - clientIndex * 2), -1);
    if (clientIndex % 3 === 0 && auditedClientIds.has(clientId) && createdAt < auditEnd) {
      addAgreement("Statutory audit", { status: "Expired", end: auditEnd, billingFrequency: "Yearly" });
    }

    const daysAsClient = (Date.parse(timestampAt(0, "00:00")) - Date.parse(createdAt)) / DAY_MS;
    for (const [index, [author, body]] of NOTES.entries()) {
      // The first client gets all notes, and the others two each.
      if ((clientIndex + index) % 5 > 1 && clientIndex > 0) continue;
      const note = {
        id: randomUUID(),
        clientId,
        body,
        authorId: getStaffMember(author).id,
        createdAt: timestampAfterCreation(Math.floor((daysAsClient * (index + 1)) / 6)),
      };
      records.write("clientNotes", note);
    }

    const shareDocument = (name: string, lines: string[], days: number) => {
      const file = savePdf(`${name}.pdf`, createLetterPdf(name, [businessName, ...lines]));
      return records.write("clientDocuments", { ...file, clientId, createdAt: timestampAfterCreation(days) });
    };
    shareDocument(
      "How we work together",
      ["Papers reach us by the 5th of each month.", "We file by the 20th."],
      1,
    );
    if (client.gstin) shareDocument("GST registration", [`GSTIN ${client.gstin}`, `PAN ${client.pan}`], 2);
  }

  // Files that clients have submitted for a task are also among the clients' documents.
  for (const request of records.list("taskDocumentRequests").filter(({ received }) => received)) {
    const { clientId } = records.getOrThrow("tasks", request.taskId);
    const file = savePdf(
      `${request.name}.pdf`,
      createLetterPdf(request.name, [records.nameOf("clients", clientId)]),
    );
    const { id } = records.write("clientDocuments", { ...file, clientId, createdAt: request.updatedAt });
    records.write("taskDocumentRequests", { ...request, clientDocumentId: id });
  }
}
