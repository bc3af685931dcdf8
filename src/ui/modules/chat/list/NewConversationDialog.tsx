import { useAuthStore } from "@/ui/data/authStore";
import { useGetOrCreateDirectConversation } from "@/ui/data/chat";
import { useAssignableUsers } from "@/ui/data/team";
import { Avatar } from "@/ui/kit/Avatar";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { fullName, personInitials } from "@/ui/kit/text";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

interface NewConversationDialogProps {
  search: string;
  onSearchChange: (search: string) => void;
  onStarted: (conversationId: string) => void;
  onClose: () => void;
}

/** Starts a conversation with a staff member, or opens the existing one. */
export function NewConversationDialog({
  search,
  onSearchChange,
  onStarted,
  onClose,
}: NewConversationDialogProps) {
  const query = useAssignableUsers();
  const userId = useAuthStore((store) => store.userId);
  const searchText = search.trim().toLowerCase();
  const matchingMembers = (query.data ?? []).filter(
    (member) => member.id !== userId && fullName(member).toLowerCase().includes(searchText),
  );
  const { save: startConversation, isSaving } = useSaving(useGetOrCreateDirectConversation().mutateAsync, {
    errorTitle: "Could not start conversation",
    close: ({ id }) => {
      onStarted(id);
      onClose();
    },
  });

  return (
    <Dialog
      onClose={onClose}
      isSaving={isSaving}
      title="New conversation"
      width={420}
      hasUnsavedInput={false}
    >
      <div className="flex">
        <SearchField value={search} onChange={onSearchChange} placeholder="Search team members" width={400} />
      </div>
      <ul className="-mx-2 mt-2 max-h-80 overflow-y-auto">
        {matchingMembers.map((member) => (
          <li key={member.id} className="[contain-intrinsic-height:auto_48px] [content-visibility:auto]">
            <button
              type="button"
              disabled={isSaving}
              onClick={() => startConversation(member.id)}
              className="flex w-full items-center gap-3 rounded-control px-2 py-1.5 text-left -outline-offset-2 hover:bg-header disabled:opacity-50"
            >
              <Avatar size={32} initials={personInitials(fullName(member))} />
              <span className="min-w-0">
                <span className="block truncate font-medium text-primary leading-4.5">
                  {fullName(member)}
                </span>
                <span className="block truncate text-small text-subtle">{member.role}</span>
              </span>
            </button>
          </li>
        ))}
      </ul>
      {matchingMembers.length === 0 && (
        <QueryState query={query} noun="team members">
          <p role="status" className="py-8 text-center text-faint">
            No team members found.
          </p>
        </QueryState>
      )}
    </Dialog>
  );
}
