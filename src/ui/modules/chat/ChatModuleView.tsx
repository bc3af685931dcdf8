import { MessageSquare } from "lucide-react";
import { useState } from "react";
import { useConversations } from "@/ui/data/chat";
import { useNotificationStore } from "@/ui/data/live/notificationStore";
import { EmptyState } from "@/ui/kit/EmptyState";
import { ENLARGED_QUERY, useMediaQuery } from "@/ui/kit/useMediaQuery";
import { useTabState } from "@/ui/navigation/useTabState";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { ConversationList } from "./list/ConversationList";
import { NewConversationDialog } from "./list/NewConversationDialog";
import { ChatInfoPanel } from "./thread/ChatInfoPanel";
import { ChatThreadView } from "./thread/ChatThreadView";

/** The conversations with other staff members and in client groups. */
export function ChatModuleView() {
  const query = useConversations();
  const { requestedConversationId, requestConversation } = useNotificationStore();
  const [selectedId, setSelectedId] = useTabState<string | null>("selected", null);
  const [isInfoOpen, setIsInfoOpen] = useTabState("infoOpen", true);
  const isEnlarged = useMediaQuery(ENLARGED_QUERY);
  /**
   * The id of the conversation whose details are open while the window is zoomed to about 200%. The details then cover
   * the messages.
   */
  const [overlayInfoId, setOverlayInfoId] = useState<string | null>();
  const [isDialogOpen, setIsDialogOpen] = useState(false);
  const [memberSearch, setMemberSearch] = useState("");

  const activeId = requestedConversationId ?? selectedId;
  const activeConversation = query.data?.find(({ id }) => id === activeId);
  function selectConversation(id: string) {
    requestConversation(null);
    setSelectedId(id);
  }

  const isInfoShown = isEnlarged ? overlayInfoId === activeId : isInfoOpen;
  const setIsInfoShown = (isShown: boolean) =>
    isEnlarged ? setOverlayInfoId(isShown ? activeId : undefined) : setIsInfoOpen(isShown);
  const noConversation = (
    <div className="grid min-w-0 flex-1 place-items-center">
      <EmptyState
        icon={MessageSquare}
        size="lg"
        title="Select a conversation"
        description="Pick a conversation from the list to view its messages, or start a new one."
      />
    </div>
  );

  return (
    <div className="relative flex min-h-0 flex-1 bg-card">
      <ConversationList
        query={query}
        activeId={activeId}
        onSelect={selectConversation}
        onNewConversation={() => setIsDialogOpen(true)}
      />
      <OpenRecord record={activeConversation} noun="conversation" fallback={noConversation}>
        {(conversation) =>
          // `conversation` may still be the previous one: `OpenRecord` keeps it open if it has unsaved text, until the
          // list contains the new conversation.
          conversation.id === activeId ? (
            <>
              <ChatThreadView
                conversation={conversation}
                onShowDetails={isInfoShown ? undefined : () => setIsInfoShown(true)}
              />
              {isInfoShown && (
                <ChatInfoPanel
                  key={conversation.id}
                  conversation={conversation}
                  isOverlay={isEnlarged}
                  onClose={() => setIsInfoShown(false)}
                />
              )}
            </>
          ) : (
            noConversation
          )
        }
      </OpenRecord>
      {isDialogOpen && (
        <NewConversationDialog
          search={memberSearch}
          onSearchChange={setMemberSearch}
          onStarted={selectConversation}
          onClose={() => setIsDialogOpen(false)}
        />
      )}
    </div>
  );
}
