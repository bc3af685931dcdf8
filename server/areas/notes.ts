import { answers } from "@server/door/answers";
import type { noteOperations } from "@/contract/notes";

export const notes = answers<typeof noteOperations>({
  "notes.get": {
    right: "member",
    run: ({ firm, caller }) => ({ blocks: firm.get("notes", caller.id)?.blocks ?? [] }),
  },
  "notes.save": {
    right: "member",
    run: ({ firm, caller, live }, { blocks }) => {
      firm.whole.write("notes", { id: caller.id, blocks });
      live.tell(caller.id, { type: "data.changed", resource: "notes" });
      return { blocks };
    },
  },
});
