import { randomUUID } from "node:crypto";
import { dayAfter } from "@server/store/clock";
import type { DemoFirm } from "./demoFirm";
import { timestampOnDay, toWorkingDay } from "./holidays";
import { LATE_TASKS } from "./lateTasks";
import { OWNER } from "./staff";

const DAY_MS = 24 * 60 * 60 * 1000;

interface SampleTaskRecords {
  checklist: string[];
  documents: string[];
  comments: [byAssignee: string, byReviewer: string][];
}
const DEFAULT_TASK_RECORDS: SampleTaskRecords = {
  checklist: ["Collect the papers", "Prepare the draft", "Review", "Get the client's approval"],
  documents: ["Identity proof", "Signed authority letter"],
  comments: [
    ["The client promised the missing papers for tomorrow.", "Good. Call him at noon if they aren't here."],
    ["The draft is ready for you.", "Looks good. Two dates need a second look, see my notes in the file."],
    ["Approved by the client on the phone.", "Then let it go out today."],
  ],
};
/** The keys are categories of services. */
const TASK_RECORDS_BY_CATEGORY: Record<string, SampleTaskRecords> = {
  GST: {
    checklist: [
      "Collect the sales and purchase registers",
      "Match the purchases with GSTR-2B",
      "Work out the liability",
      "Get the client's approval",
      "Pay the challan and file",
    ],
    documents: ["Sales register", "Purchase register", "Credit notes of the month"],
    comments: [
      [
        "Two suppliers haven't filed yet, so their credit is missing. I have written to them.",
        "Leave it out this time. We take it with the next return.",
      ],
      ["Please look at the reverse charge entries.", "One sits in the wrong month, see my notes."],
      ["The portal was down in the evening, I file first thing in the morning.", "Fine, there is time."],
    ],
  },
  "TDS/TCS": {
    checklist: ["Collect the challans", "Check the PANs", "Match with the books", "Validate and file"],
    documents: ["Ledger of payments to contractors", "Paid challans"],
    comments: [
      ["One PAN is wrong. The accountant asks the contractor.", "Wait for it, or the rate is 20 %."],
      ["All challans match.", "Good. Validate the file before you go home."],
    ],
  },
  Audit: {
    checklist: [
      "Send the engagement letter",
      "Vouch the ledgers",
      "Ask the banks for confirmations",
      "Verify the stock",
      "Draft the report",
    ],
    documents: ["Trial balance", "Bank statements", "Fixed asset register", "Stock sheets"],
    comments: [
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

/** All tasks of this client get every kind of record. */
const SHOWCASE_CLIENT = "Aarohan Textiles Private Limited";

/** Adds checklists, document requests, comments, files, expenses and ratings to the tasks that are due around today. */
export function fillTaskRecords({ records, dayFromToday, timestampAt, getStaffMember }: DemoFirm): void {
  const serviceCategories = new Map(records.list("services").map(({ id, category }) => [id, category]));
  const daysUntil = (date: string) => Math.round((Date.parse(date) - Date.parse(dayFromToday(0))) / DAY_MS);
  const yesterday = timestampAt(-1, "18:10");
  const tasks = records.list("tasks");
  const currentTasks = tasks.filter(({ targetDate = "" }) => Math.abs(daysUntil(targetDate)) < 21);

  for (const [taskIndex, task] of currentTasks.entries()) {
    const { id: taskId, status, startDate, assigneeIds, reviewerIds } = task;
    const { checklist, documents, comments } =
      TASK_RECORDS_BY_CATEGORY[serviceCategories.get(task.serviceId ?? "") ?? ""] ?? DEFAULT_TASK_RECORDS;
    const [assigneeId = getStaffMember(OWNER.name).id] = assigneeIds;
    const [reviewerId = assigneeId] = reviewerIds;
    const isShowcase = records.nameOf("clients", task.clientId) === SHOWCASE_CLIENT;
    /** Selects one in `interval` tasks. */
    const isSelected = (interval: number) => isShowcase || taskIndex % interval === 0;
    /** Returns a timestamp some days after the start date, but not later than yesterday. */
    const timestampAfterStart = (days: number) =>
      [timestampOnDay(toWorkingDay(dayAfter(startDate, days)), "11:40"), yesterday].sort()[0];
    const createFields = (days: number) => ({
      id: randomUUID(),
      taskId,
      createdAt: timestampAfterStart(days),
      updatedAt: timestampAfterStart(days),
    });

    const isCompleted = status === "Completed";
    const completedItems = isCompleted
      ? checklist.length
      : status === "Pending"
        ? 0
        : 1 + (taskIndex % (checklist.length - 1));
    for (const [index, title] of checklist.entries()) {
      const item = { ...createFields(0), title, completed: index < completedItems, sortOrder: index + 1 };
      records.write("taskChecklistItems", item);
    }
    if (startDate > dayFromToday(-1)) continue;
    if (isSelected(4)) {
      for (const [index, name] of documents.entries()) {
        const request = {
          ...createFields(0),
          name,
          received: isCompleted || index === 0,
          sortOrder: index + 1,
        };
        records.write("taskDocumentRequests", request);
      }
    }
    if (isSelected(3)) {
      for (const [index, authorId] of [assigneeId, reviewerId].entries()) {
        const { updatedAt, ...comment } = createFields(index + 1);
        const body = comments[taskIndex % comments.length][index];
        records.write("taskComments", { ...comment, authorId, body, pinned: isSelected(15) && index === 0 });
      }
    }
    const addAttachment = (fileName: string, mimeType: string, text: string, expenseId?: string) => {
      const file = records.files.save({
        fileName,
        mimeType,
        base64Data: Buffer.from(text).toString("base64"),
      });
      records.write("taskAttachments", { ...file, taskId, expenseId, createdAt: timestampAfterStart(2) });
    };
    if (isSelected(5))
      addAttachment("Working paper.csv", "text/csv", `Step,Done\n${checklist.join(",yes\n")},yes\n`);
    if (isSelected(6)) {
      const [particulars, amount] = EXPENSES[taskIndex % EXPENSES.length];
      const expense = records.write("taskExpenses", {
        ...createFields(2),
        particulars,
        amount,
        transactionType: taskIndex % 4 === 0 ? "Non-Billable" : "Billable to Client",
        expenseDate: timestampAfterStart(2).slice(0, 10),
        paymentType: "UPI",
        incurredBy: "Employee",
        employeeId: assigneeId,
        status: isCompleted ? "Approved" : "Pending",
        paid: isCompleted,
      });
      addAttachment("Receipt.txt", "text/plain", `${particulars}: Rs. ${amount}\n`, expense.id);
    }
    if (isCompleted && isSelected(7)) {
      const rating = {
        role: "Assignee",
        rating: 3 + (taskIndex % 3),
        feedback: "Clean papers, filed in time.",
      } as const;
      records.write("taskFeedback", { ...createFields(5), employeeId: assigneeId, ...rating });
    }
  }

  for (const { id: taskId, clientId, name, targetDate = "", status, assigneeIds } of tasks) {
    const lateTask = LATE_TASKS[records.nameOf("clients", clientId)];
    if (
      !lateTask ||
      !name.startsWith(lateTask.service) ||
      status === "Completed" ||
      targetDate >= dayFromToday(0)
    )
      continue;
    const [authorId = getStaffMember(OWNER.name).id] = assigneeIds;
    const comment = { id: randomUUID(), taskId, authorId, body: lateTask.reason, createdAt: yesterday };
    records.write("taskComments", { ...comment, pinned: true });
  }
}
