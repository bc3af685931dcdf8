import { addTodo } from "@server/business/todos";
import type { TodoPriority } from "@/contract/constants/todos";
import type { TodoRecurrence } from "@/contract/todos";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

interface SampleTodo {
  creator?: string;
  assignees?: string[];
  /** The client's index in the list of clients, which is sorted by name. */
  clientIndex?: number;
  /** Days from today. */
  dueInDays?: number;
  priority?: TodoPriority;
  tag?: string;
  important?: boolean;
  recurrence?: Partial<TodoRecurrence>;
  status?: "completed" | "deleted";
}

const NISHA = "Nisha Kulkarni";
const MONTHLY = { enabled: true, frequency: "monthly", endsType: "never" } as const;

const TODOS: Record<string, SampleTodo> = {
  "Call the bank about the stock statement": { clientIndex: 0, dueInDays: 0, priority: "high", tag: "audit" },
  "Read the draft of the partnership deed": { clientIndex: 14, dueInDays: 1, tag: "deeds", important: true },
  "Ask for the rent agreement of the new godown": {
    clientIndex: 22,
    dueInDays: -2,
    priority: "high",
    tag: "gst",
  },
  "Send the engagement letters of the new year": { assignees: [NISHA], dueInDays: 6, important: true },
  "Pay the office rent": { dueInDays: 4, tag: "office", recurrence: MONTHLY },
  "Compare the tax credit of all branches": {
    creator: NISHA,
    assignees: [OWNER.name, "Tanvi Menon"],
    clientIndex: 0,
    dueInDays: 9,
    tag: "gst",
    recurrence: { ...MONTHLY, endsType: "after_n", endsCount: 12 },
  },
  "Renew the membership of the library": { dueInDays: 40, priority: "low", tag: "office" },
  "Find a speaker for the trainees' evening": { priority: "low" },
  "Order letterheads": { dueInDays: -5, priority: "low", tag: "office", status: "completed" },
  "Tell the landlord about the lift": { dueInDays: -9, status: "deleted" },
};

export function fillTodos({ records, recordsAs, getStaffMember, dayFromToday, timestampAt }: DemoFirm): void {
  const clients = records.list("clients");
  for (const [
    title,
    { creator = OWNER.name, assignees = [], clientIndex, dueInDays, status, ...todo },
  ] of Object.entries(TODOS)) {
    const creatorRecords = recordsAs(creator, timestampAt(-10, "09:40"));
    const { id } = addTodo(creatorRecords, {
      ...todo,
      title,
      createdBy: getStaffMember(creator).id,
      assigneeIds: assignees.map((name) => getStaffMember(name).id),
      clientId: clientIndex === undefined ? null : clients[clientIndex].id,
      dueDate: dueInDays === undefined ? null : dayFromToday(dueInDays),
    });
    if (status) recordsAs(creator, timestampAt(-4, "17:10")).edit("todos", id, { status });
  }
}
