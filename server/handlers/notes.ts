import { defineHandlers } from "@server/api/defineHandlers";
import type { noteOperations } from "@/contract/notes";
import { mergeNoteBlocks } from "@/rules/notes/noteBlocks";

export const notes = defineHandlers<typeof noteOperations>({
  "notes.get": {
    right: "anyStaff",
    run: ({ firm, caller }) => ({ blocks: firm.get("notes", caller.id)?.blocks ?? [] }),
  },
  "notes.save": {
    right: "anyStaff",
    run: ({ firm, caller, live }, { blocks: written, madeOf, unanswered }) => {
      const stored = firm.get("notes", caller.id)?.blocks ?? [];
      const blocks = madeOf ? mergeNoteBlocks(madeOf.blocks, written, stored, unanswered) : written;
      firm.unrestricted.write("notes", { id: caller.id, blocks });
      live.sendEvent(caller.id, { type: "data.changed", resource: "notes" });
      return { blocks };
    },
  },
});
