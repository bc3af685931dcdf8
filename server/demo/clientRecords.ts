import { randomUUID } from "node:crypto";
import type { Demo } from "./demoFirm";
import { RETAINED } from "./enrollments";
import { workingDay } from "./holidays";
import { createLetterPdf } from "./plainPdf";
import { OWNER } from "./staff";
import { DAYS_OF_TASKS } from "./tasks";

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

interface Terms {
  status: string;
  end?: string;
  billingFrequency: string;
  retainerFee?: number;
}

/** What the firm has agreed with each client, written down about him and shared with him. */
export function fillClientRecords({ records, day, at, member }: Demo): void {
  const keep = (fileName: string, content: Buffer) =>
    records.files.save({ fileName, mimeType: "application/pdf", base64Data: content.toString("base64") });

  const retained = records.find("services", { name: RETAINED });
  const retainers = new Map(
    records
      .list("clientServiceEnrollments", { serviceId: retained?.id ?? "" })
      .map(({ clientId, fee }) => [clientId, fee ?? retained?.fee]),
  );

  const audit = records.find("services", { name: "Statutory Audit" });
  const audits = records.list("clientServiceEnrollments", { serviceId: audit?.id ?? "" });
  const auditedIds = new Set(audits.map(({ clientId }) => clientId));

  for (const [number, client] of records.list("clients").entries()) {
    const { id: clientId, businessName, status, createdAt } = client;
    /** So many days after the client came, but not in the days to come. */
    const after = (days: number) =>
      [new Date(Date.parse(createdAt) + days * DAY_MS).toISOString(), at(-1, "18:10")].sort()[0];

    const agree = (documentName: string, terms: Terms) => {
      const { end: engagementEnd, ...others } = terms;
      const agreement = records.write("clientAgreements", {
        id: randomUUID(),
        clientId,
        documentName,
        engagementStart: createdAt.slice(0, 10),
        engagementEnd,
        createdAt,
        updatedAt: createdAt,
        ...others,
      });
      const letter = createLetterPdf(documentName, [businessName, `From ${agreement.engagementStart}`]);
      const file = { ...keep(`${documentName}.pdf`, letter), agreementId: agreement.id, createdAt };
      records.write("clientAgreementAttachments", file);
    };
    const left = status === "Active" ? undefined : workingDay(day(-DAYS_OF_TASKS - 5 - number), -1);
    agree("Accounts and compliance", {
      status: left ? "Terminated" : "Active",
      end: left,
      billingFrequency: retainers.has(clientId) ? "Monthly" : "Quarterly",
      retainerFee: retainers.get(clientId),
    });
    // Auditors are appointed for some years, and the next ones still wait for their letter.
    const audited = workingDay(day(-20 - number * 2), -1);
    if (number % 3 === 0 && auditedIds.has(clientId) && createdAt < audited) {
      agree("Statutory audit", { status: "Expired", end: audited, billingFrequency: "Yearly" });
    }

    const daysHere = (Date.parse(at(0, "00:00")) - Date.parse(createdAt)) / DAY_MS;
    for (const [index, [author, body]] of NOTES.entries()) {
      // The first client has them all.
      if ((number + index) % 5 > 1 && number > 0) continue;
      const note = {
        id: randomUUID(),
        clientId,
        body,
        authorId: member(author).id,
        createdAt: after(Math.floor((daysHere * (index + 1)) / 6)),
      };
      records.write("clientNotes", note);
    }

    const share = (name: string, lines: string[], days: number) => {
      const file = keep(`${name}.pdf`, createLetterPdf(name, [businessName, ...lines]));
      return records.write("clientDocuments", { ...file, clientId, createdAt: after(days) });
    };
    share("How we work together", ["Papers reach us by the 5th of each month.", "We file by the 20th."], 1);
    if (client.gstin) share("GST registration", [`GSTIN ${client.gstin}`, `PAN ${client.pan}`], 2);
  }

  // What clients have handed in for a task stands with their documents.
  for (const request of records.list("taskDocumentRequests").filter(({ received }) => received)) {
    const { clientId } = records.getOrThrow("tasks", request.taskId);
    const file = keep(
      `${request.name}.pdf`,
      createLetterPdf(request.name, [records.nameOf("clients", clientId)]),
    );
    const { id } = records.write("clientDocuments", { ...file, clientId, createdAt: request.updatedAt });
    records.write("taskDocumentRequests", { ...request, clientDocumentId: id });
  }
}
