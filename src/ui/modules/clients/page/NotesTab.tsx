import { Paperclip, Smile, StickyNote } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { ClientNote } from "@/contract/clientNotes";
import { useAuthStore } from "@/ui/data/authStore";
import { useClientNotes, useCreateClientNote, useDeleteClientNote } from "@/ui/data/clientNotes";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { IconButton } from "@/ui/kit/IconButton";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SectionCard } from "@/ui/kit/SectionCard";
import { personInitials } from "@/ui/kit/text";
import { UnavailableRecordNote } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useComposer } from "@/ui/records/useComposer";
import { useSaving } from "@/ui/records/useSaving";

interface NotesTabProps {
  clientId: string;
  /** Each new number above 0 moves the focus to the text field for a new note. */
  focusRequest?: number;
}

/** The staff's notes about a client, newest first. */
export function NotesTab({ clientId, focusRequest = 0 }: NotesTabProps) {
  const query = useClientNotes(clientId);
  const notes = query.data ?? [];
  const userId = useAuthStore((state) => state.userId);
  const [noteIdToDelete, setNoteIdToDelete] = useState<string>();
  const deletion = useSaving(useDeleteClientNote().mutateAsync, { errorTitle: "Could not delete note" });

  return (
    <SectionCard icon={StickyNote} hue="amber" title="Notes" count={query.data?.length}>
      <NoteComposer clientId={clientId} focusRequest={focusRequest} />
      {notes.length > 0 ? (
        <ul className="grid gap-4 border-faintest border-t px-4 py-4">
          {notes.map((note) => (
            <Note
              key={note.id}
              note={note}
              onDelete={note.authorId === userId ? () => setNoteIdToDelete(note.id) : undefined}
            />
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="notes">
          <EmptyState
            icon={StickyNote}
            hue="amber"
            title="No notes yet"
            description="Write down what your colleagues should know about this client."
          />
        </QueryState>
      )}
      {noteIdToDelete && (
        <ConfirmDialog
          onClose={() => setNoteIdToDelete(undefined)}
          tone="danger"
          title="Delete note"
          description="Are you sure you want to delete this note? This can't be undone."
          confirmLabel="Delete"
          onConfirm={() => deletion.save(noteIdToDelete)}
        />
      )}
    </SectionCard>
  );
}

function NoteComposer({ clientId, focusRequest }: Required<NotesTabProps>) {
  const { text, setText, body, unavailableReason, removeSent } = useComposer(`client ${clientId} note`);
  const { save, isSaving } = useSaving(useCreateClientNote(clientId).mutateAsync, {
    errorTitle: "Could not post note",
    close: removeSent,
  });
  const postNote = () => body && !unavailableReason && save(body);

  const field = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    if (focusRequest === 0) return;
    // The menu in which the user has chosen "Note" still has the focus until it is closed.
    const timer = setTimeout(() => field.current?.focus());
    return () => clearTimeout(timer);
  }, [focusRequest]);

  return (
    <div className="px-4 pb-3">
      <Textarea
        ref={field}
        aria-label="Write a note"
        placeholder="Write a note…"
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === "Enter" && (event.ctrlKey || event.metaKey)) postNote();
        }}
      />
      <div className="mt-2 flex items-center gap-1">
        <IconButton icon={Paperclip} title="Attach file" onClick={() => showComingSoonToast("Attach file")} />
        <IconButton icon={Smile} title="Add emoji" onClick={() => showComingSoonToast("Add emoji")} />
        {unavailableReason && <UnavailableRecordNote reason={unavailableReason} />}
        <Button
          size="sm"
          variant="primary"
          className="ml-auto"
          title="Ctrl+Enter"
          disabled={!body || isSaving || !!unavailableReason}
          onClick={postNote}
        >
          {isSaving ? "Sending…" : "Send"}
        </Button>
      </div>
    </div>
  );
}

/** `onDelete` is only passed for the user's own notes. */
function Note({ note, onDelete }: { note: ClientNote; onDelete?: () => void }) {
  const { author, body, createdAt } = note;
  return (
    <li className="flex gap-3">
      <Avatar size={34} initials={personInitials(author)} />
      <div className="min-w-0 flex-1">
        <header className="flex min-h-6.5 items-center gap-2">
          <strong className="truncate font-semibold text-primary">{author}</strong>
          <time dateTime={createdAt} className="shrink-0 text-faint text-small">
            {formatNoteTime(createdAt)}
          </time>
          {onDelete && (
            <MoreMenu className="ml-auto" label="Actions for this note" isInRow>
              <DropdownMenuItem danger onSelect={onDelete}>
                Delete
              </DropdownMenuItem>
            </MoreMenu>
          )}
        </header>
        <p className="wrap-anywhere w-fit max-w-200 whitespace-pre-wrap rounded-card rounded-tl-[4px] bg-header px-3 py-2 text-secondary">
          {body}
        </p>
      </div>
    </li>
  );
}

const timeFormat = new Intl.DateTimeFormat("en-US", { hour: "2-digit", minute: "2-digit" });

/** Such as "05 Aug 2026 | 03:05 PM", in local time. */
function formatNoteTime(timestamp: string): string {
  const date = new Date(timestamp);
  return Number.isNaN(date.getTime()) ? timestamp : `${formatDateOnly(date)} | ${timeFormat.format(date)}`;
}
