import { randomUUID } from "node:crypto";
import { dayAfter } from "@server/store/clock";
import type { DemoFirm } from "./demoFirm";
import { timestampOnDay, toWorkingDay } from "./holidays";
import { LATE_TASKS } from "./lateTasks";
import { OWNER } from "./staff";

const DAY_MS = 24 * 60 * 60 * 1000;

interface Habits {
  steps: string[];
  documents: string[];
  /** What whoever works on it writes, and what whoever looks it over answers. */
  talk: [said: string, answered: string][];
}
const OTHER: Habits = {
  steps: ["Collect the papers", "Prepare the draft", "Review", "Get the client's approval"],
  documents: ["Identity proof", "Signed authority letter"],
  talk: [
    ["The client promised the missing papers for tomorrow.", "Good. Call him at noon if they aren't here."],
    ["The draft is ready for you.", "Looks good. Two dates need a second look, see my notes in the file."],
    ["Approved by the client on the phone.", "Then let it go out today."],
  ],
};
/** How work goes, by its category. */
const HABITS: Record<string, Habits> = {
  GST: {
    steps: [
      "Collect the sales and purchase registers",
      "Match the purchases with GSTR-2B",
      "Work out the liability",
      "Get the client's approval",
      "Pay the challan and file",
    ],
    documents: ["Sales register", "Purchase register", "Credit notes of the month"],
    talk: [
      [
        "Two suppliers haven't filed yet, so their credit is missing. I have written to them.",
        "Leave it out this time. We take it with the next return.",
      ],
      ["Please look at the reverse charge entries.", "One sits in the wrong month, see my notes."],
      ["The portal was down in the evening, I file first thing in the morning.", "Fine, there is time."],
    ],
  },
  "TDS/TCS": {
    steps: ["Collect the challans", "Check the PANs", "Match with the books", "Validate and file"],
    documents: ["Ledger of payments to contractors", "Paid challans"],
    talk: [
      ["One PAN is wrong. The accountant asks the contractor.", "Wait for it, or the rate is 20 %."],
      ["All challans match.", "Good. Validate the file before you go home."],
    ],
  },
  Audit: {
    steps: [
      "Send the engagement letter",
      "Vouch the ledgers",
      "Ask the banks for confirmations",
      "Verify the stock",
      "Draft the report",
    ],
    documents: ["Trial balance", "Bank statements", "Fixed asset register", "Stock sheets"],
    talk: [
      [
        "Two banks haven't confirmed their balances. I have asked again.",
        "Go on with the statements meanwhile.",
      ],
      ["Stock is counted, with small differences.", "Put them into the notes, with the reasons."],
    ],
  },
};

const EXPENSES: [particulars: string, amount: number][] = [
  ["Travel", 640],
  ["Government Fees", 1200],
  ["Courier", 180],
  ["Stamp Duty", 500],
  ["Printing & Stationery", 260],
];

/** One client's page is filled to the last line. */
const SHOWCASE = "Aarohan Textiles Private Limited";

/** What has gathered on the tasks of these weeks: checklists, talk, papers, costs. */
export function fillTaskRecords({ records, dayFromToday, timestampAt, getStaffMember }: DemoFirm): void {
  const services = new Map(records.list("services").map(({ id, category }) => [id, category]));
  const daysTo = (date: string) => Math.round((Date.parse(date) - Date.parse(dayFromToday(0))) / DAY_MS);
  const yesterday = timestampAt(-1, "18:10");
  const tasks = records.list("tasks");
  const current = tasks.filter(({ targetDate = "" }) => Math.abs(daysTo(targetDate)) < 21);

  for (const [number, task] of current.entries()) {
    const { id: taskId, status, startDate, assigneeIds, reviewerIds } = task;
    const { steps, documents, talk } = HABITS[services.get(task.serviceId ?? "") ?? ""] ?? OTHER;
    const [worker = getStaffMember(OWNER.name).id] = assigneeIds;
    const [reviewer = worker] = reviewerIds;
    const isShown = records.nameOf("clients", task.clientId) === SHOWCASE;
    const isOneIn = (many: number) => isShown || number % many === 0;
    /** So many days after the work began, but not in the days to come. */
    const after = (days: number) =>
      [timestampOnDay(toWorkingDay(dayAfter(startDate, days)), "11:40"), yesterday].sort()[0];
    const record = (days: number) => ({
      id: randomUUID(),
      taskId,
      createdAt: after(days),
      updatedAt: after(days),
    });

    const isDone = status === "Completed";
    const ticked = isDone ? steps.length : status === "Pending" ? 0 : 1 + (number % (steps.length - 1));
    for (const [index, title] of steps.entries()) {
      const item = { ...record(0), title, completed: index < ticked, sortOrder: index + 1 };
      records.write("taskChecklistItems", item);
    }
    if (startDate > dayFromToday(-1)) continue;
    if (isOneIn(4)) {
      for (const [index, name] of documents.entries()) {
        const request = { ...record(0), name, received: isDone || index === 0, sortOrder: index + 1 };
        records.write("taskDocumentRequests", request);
      }
    }
    if (isOneIn(3)) {
      for (const [index, authorId] of [worker, reviewer].entries()) {
        const { updatedAt, ...comment } = record(index + 1);
        const body = talk[number % talk.length][index];
        records.write("taskComments", { ...comment, authorId, body, pinned: isOneIn(15) && index === 0 });
      }
    }
    const attach = (fileName: string, mimeType: string, text: string, expenseId?: string) => {
      const file = records.files.save({
        fileName,
        mimeType,
        base64Data: Buffer.from(text).toString("base64"),
      });
      records.write("taskAttachments", { ...file, taskId, expenseId, createdAt: after(2) });
    };
    if (isOneIn(5)) attach("Working paper.csv", "text/csv", `Step,Done\n${steps.join(",yes\n")},yes\n`);
    if (isOneIn(6)) {
      const [particulars, amount] = EXPENSES[number % EXPENSES.length];
      const expense = records.write("taskExpenses", {
        ...record(2),
        particulars,
        amount,
        transactionType: number % 4 === 0 ? "Non-Billable" : "Billable to Client",
        expenseDate: after(2).slice(0, 10),
        paymentType: "UPI",
        incurredBy: "Employee",
        employeeId: worker,
        status: isDone ? "Approved" : "Pending",
        paid: isDone,
      });
      attach("Receipt.txt", "text/plain", `${particulars}: Rs. ${amount}\n`, expense.id);
    }
    if (isDone && isOneIn(7)) {
      const rating = {
        role: "Assignee",
        rating: 3 + (number % 3),
        feedback: "Clean papers, filed in time.",
      } as const;
      records.write("taskFeedback", { ...record(5), employeeId: worker, ...rating });
    }
  }

  for (const { id: taskId, clientId, name, targetDate = "", status, assigneeIds } of tasks) {
    const late = LATE_TASKS[records.nameOf("clients", clientId)];
    if (!late || !name.startsWith(late.service) || status === "Completed" || targetDate >= dayFromToday(0))
      continue;
    const [authorId = getStaffMember(OWNER.name).id] = assigneeIds;
    const comment = { id: randomUUID(), taskId, authorId, body: late.reason, createdAt: yesterday };
    records.write("taskComments", { ...comment, pinned: true });
  }
}
