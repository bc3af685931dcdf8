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

/** The firm's messenger: with colleagues, and in the groups of its clients. */
export function ChatModuleView() {
  const query = useConversations();
  const { requestedConversationId, requestConversation } = useNotificationStore();
  const [selectedId, setSelectedId] = useTabState<string | null>("selected", null);
  const [isInfoOpen, setIsInfoOpen] = useTabState("infoOpen", true);
  const isEnlarged = useMediaQuery(ENLARGED_QUERY);
  /** Where there is no room beside the messages, the details of this conversation lie over them. */
  const [coveredId, setCoveredId] = useState<string | null>();
  const [isStarting, setIsStarting] = useState(false);
  const [memberSearch, setMemberSearch] = useState("");

  const activeId = requestedConversationId ?? selectedId;
  const active = query.data?.find(({ id }) => id === activeId);
  function select(id: string) {
    requestConversation(null);
    setSelectedId(id);
  }

  const showsInfo = isEnlarged ? coveredId === activeId : isInfoOpen;
  const showInfo = (isShown: boolean) =>
    isEnlarged ? setCoveredId(isShown ? activeId : undefined) : setIsInfoOpen(isShown);
  const nothing = (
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
        onSelect={select}
        onNewConversation={() => setIsStarting(true)}
      />
      <OpenRecord record={active} noun="conversation" fallback={nothing}>
        {(conversation) =>
          // A new one may not be listed yet.
          conversation.id === activeId ? (
            <>
              <ChatThreadView
                conversation={conversation}
                onShowDetails={showsInfo ? undefined : () => showInfo(true)}
              />
              {showsInfo && (
                <ChatInfoPanel
                  key={conversation.id}
                  conversation={conversation}
                  isAbove={isEnlarged}
                  onClose={() => showInfo(false)}
                />
              )}
            </>
          ) : (
            nothing
          )
        }
      </OpenRecord>
      {isStarting && (
        <NewConversationDialog
          search={memberSearch}
          onSearch={setMemberSearch}
          onStarted={select}
          onClose={() => setIsStarting(false)}
        />
      )}
    </div>
  );
}
