import type { ChatParticipant } from "@/contract/chat";
import { Avatar } from "@/ui/kit/Avatar";
import { PickerPopover } from "./PickerPopover";

interface MentionPickerPopoverProps {
  /** The typed part of a name. */
  query: string;
  participants: readonly ChatParticipant[];
  onSelect: (participant: ChatParticipant) => void;
  onClose: () => void;
}

/** Lists the participants whose names contain the typed text. */
export function MentionPickerPopover({ query, participants, onSelect, onClose }: MentionPickerPopoverProps) {
  const searchText = query.toLowerCase();
  const matchingParticipants = participants.filter(({ displayName }) =>
    displayName.toLowerCase().includes(searchText),
  );
  return (
    <PickerPopover label="Members" onClose={onClose}>
      <ul className="max-h-56 overflow-y-auto">
        {matchingParticipants.map((participant) => (
          <li key={participant.userId}>
            <button
              type="button"
              onClick={() => onSelect(participant)}
              className="flex w-full items-center gap-2.5 rounded-control px-2 py-1 text-left text-primary -outline-offset-2 hover:bg-header"
            >
              <Avatar size={24} initials={participant.initials} />
              <span className="truncate">{participant.displayName}</span>
            </button>
          </li>
        ))}
      </ul>
      {matchingParticipants.length === 0 && (
        <p role="status" className="px-2 py-1.5 text-faint">
          No matching member.
        </p>
      )}
    </PickerPopover>
  );
}
