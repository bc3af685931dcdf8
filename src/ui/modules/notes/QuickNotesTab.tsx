import { NotebookPen } from "lucide-react";
import { useEffect, useState } from "react";
import { emptyBlock } from "@/rules/notes/noteBlocks";
import { discardNotesDraft, editNotes, saveNotes, useNotesDraft, useQuickNotes } from "@/ui/data/notes";
import { Badge } from "@/ui/kit/Badge";
import { SectionCard } from "@/ui/kit/SectionCard";
import { TabBody } from "@/ui/kit/TabBody";
import { QueryState } from "@/ui/records/QueryState";
import { NoteBlockList } from "./NoteBlockList";

const STATUS_BADGES = {
  idle: undefined,
  unsaved: <Badge variant="warning">Unsaved changes</Badge>,
  saving: <Badge variant="info">Saving…</Badge>,
  saved: <Badge variant="success">All changes saved</Badge>,
};

/** The user's own notes, which are saved while they type. */
export function QuickNotesTab() {
  const query = useQuickNotes();
  const draft = useNotesDraft();
  const [emptyNotes] = useState(() => [emptyBlock()]);
  const storedBlocks = query.data?.length === 0 ? emptyNotes : query.data;
  const blocks = draft.blocks ?? storedBlocks;

  useEffect(() => {
    // Without unsaved notes, the draft only contains an old status, such as "All changes saved".
    if (!useNotesDraft.getState().blocks) discardNotesDraft();
    return () => void saveNotes();
  }, []);

  if (!blocks) {
    return (
      <TabBody>
        <QueryState query={query} noun="notes" />
      </TabBody>
    );
  }
  return (
    <TabBody>
      <SectionCard
        icon={NotebookPen}
        hue="amber"
        title="Quick Notes"
        subtitle="Hover a line and use ⋮ to turn it into a heading, list or checklist"
        actions={<span role="status">{STATUS_BADGES[draft.status]}</span>}
        className="shrink-0"
      >
        <NoteBlockList blocks={blocks} onChange={editNotes} />
      </SectionCard>
    </TabBody>
  );
}
