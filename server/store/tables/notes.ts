import type { NoteBlock } from "@/contract/notes";
import { own, table } from "./table";

/** Somebody's quick notes, under his own id. */
export interface NotesRecord {
  id: string;
  blocks: NoteBlock[];
}

/** They stand in no log, and only their owner's windows hear of a change. */
export const noteTables = {
  notes: table(own<NotesRecord>(), { sight: { people: ["id"] }, noun: null, order: "id", resource: null }),
};
