import { randomUUID } from "node:crypto";
import type { NoteBlock } from "@/contract/notes";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

const LINES: Omit<NoteBlock, "id">[] = [
  { type: "heading", text: "This week" },
  { type: "checklist", text: "Ask the bank for the interest certificates", checked: true },
  { type: "checklist", text: "Sign the engagement letters", checked: false },
  { type: "checklist", text: "Book a room for the trainees' evening", checked: false },
  { type: "heading", text: "Partners' meeting" },
  { type: "ordered", text: "Fees for the new year" },
  { type: "ordered", text: "Who looks after the audits from April on" },
  { type: "paragraph", text: "The lift is being repaired: the meeting is on the ground floor." },
];

export function fillNotes({ records, getStaffMember }: DemoFirm): void {
  const blocks = LINES.map((line) => ({ id: randomUUID(), ...line }));
  records.write("notes", { id: getStaffMember(OWNER.name).id, blocks });
}
