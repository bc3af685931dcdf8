import { defineHandlers } from "@server/api/defineHandlers";
import type { Firm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import type { NoteRecord } from "@server/store/tables/clients";
import type { ClientNote, clientNoteOperations } from "@/contract/clientNotes";

function describe(firm: Firm, note: NoteRecord): ClientNote {
  const author = firm.namesById("staff").get(note.authorId) ?? "";
  return { author, authorInitials: initialsOf(author), ...note };
}

/** All users who can see a client can read and write notes about it. */
export const clientNotes = defineHandlers<typeof clientNoteOperations>({
  "clientNotes.list": {
    right: "clients:view",
    run: ({ firm }, { clientId }) => {
      firm.getOrThrow("clients", clientId);
      return { items: firm.list("clientNotes", { clientId }).map((note) => describe(firm, note)) };
    },
  },
  "clientNotes.create": {
    right: "clients:view",
    run: ({ firm, caller }, { clientId, body }) => {
      const { businessName } = firm.getOrThrow("clients", clientId);
      const note = { clientId, body, authorId: caller.id };
      return describe(firm, firm.add("clientNotes", note, { summary: `wrote a note on ${businessName}` }));
    },
  },
  "clientNotes.delete": {
    right: "clients:view",
    run: ({ firm, caller }, { id }) => {
      if (firm.getOrThrow("clientNotes", id).authorId !== caller.id) {
        throw new Refusal("forbidden", "Only the author of a note can delete it.");
      }
      firm.remove("clientNotes", id);
      return {};
    },
  },
});
