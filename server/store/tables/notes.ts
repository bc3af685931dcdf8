import type { NoteBlock } from "@/contract/notes";
import { serverOnly, table } from "./table";

/** A user's quick notes. The id is the user's id. */
export interface NotesRecord {
  id: string;
  blocks: NoteBlock[];
}

/** Quick notes aren't in the audit log, and their change events are sent only to the owner's windows. */
export const noteTables = {
  notes: table(serverOnly<NotesRecord>(), {
    visibility: { staffFields: ["id"] },
    noun: null,
    order: "id",
    resource: null,
  }),
};
