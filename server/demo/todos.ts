import { addTodo } from "@server/business/todos";
import type { TodoPriority } from "@/contract/constants/todos";
import type { TodoRecurrence } from "@/contract/todos";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

interface Sample {
  by?: string;
  to?: string[];
  /** The client's place in the alphabet. */
  client?: number;
  /** Days from today. */
  due?: number;
  priority?: TodoPriority;
  tag?: string;
  important?: boolean;
  recurrence?: Partial<TodoRecurrence>;
  status?: "completed" | "deleted";
}

const NISHA = "Nisha Kulkarni";
const monthly = { enabled: true, frequency: "monthly", endsType: "never" } as const;

const TODOS: Record<string, Sample> = {
  "Call the bank about the stock statement": { client: 0, due: 0, priority: "high", tag: "audit" },
  "Read the draft of the partnership deed": { client: 14, due: 1, tag: "deeds", important: true },
  "Ask for the rent agreement of the new godown": { client: 22, due: -2, priority: "high", tag: "gst" },
  "Send the engagement letters of the new year": { to: [NISHA], due: 6, important: true },
  "Pay the office rent": { due: 4, tag: "office", recurrence: monthly },
  "Compare the tax credit of all branches": {
    by: NISHA,
    to: [OWNER.name, "Tanvi Menon"],
    client: 0,
    due: 9,
    tag: "gst",
    recurrence: { ...monthly, endsType: "after_n", endsCount: 12 },
  },
  "Renew the membership of the library": { due: 40, priority: "low", tag: "office" },
  "Find a speaker for the trainees' evening": { priority: "low" },
  "Order letterheads": { due: -5, priority: "low", tag: "office", status: "completed" },
  "Tell the landlord about the lift": { due: -9, status: "deleted" },
};

export function fillTodos({ records, recordsAs, getStaffMember, dayFromToday, timestampAt }: DemoFirm): void {
  const clients = records.list("clients");
  for (const [title, { by = OWNER.name, to = [], client, due, status, ...todo }] of Object.entries(TODOS)) {
    const firm = recordsAs(by, timestampAt(-10, "09:40"));
    const { id } = addTodo(firm, {
      ...todo,
      title,
      createdBy: getStaffMember(by).id,
      assigneeIds: to.map((name) => getStaffMember(name).id),
      clientId: client === undefined ? null : clients[client].id,
      dueDate: due === undefined ? null : dayFromToday(due),
    });
    if (status) recordsAs(by, timestampAt(-4, "17:10")).edit("todos", id, { status });
  }
}
