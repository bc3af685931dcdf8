import { Mail, Plug } from "lucide-react";
import { useRef, useState } from "react";
import type { EmailMessage } from "@/contract/emailMessages";
import type { ComposeMode } from "@/rules/email/prefill";
import {
  useEmailAccounts,
  useEmailFolderCounts,
  useEmailMessages,
  useEmailThread,
  useUpdateEmailFlags,
} from "@/ui/data/email";
import { Button } from "@/ui/kit/Button";
import { isRepeatedClick } from "@/ui/kit/doubleClicks";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { getFocusedElement } from "@/ui/kit/overlays/restoreFocus";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { ConnectGmailDialog, EMPTY_LOGIN } from "./ConnectGmailDialog";
import { ComposeDialog } from "./compose/ComposeDialog";
import { AccountStrip } from "./list/AccountStrip";
import { FolderColumn } from "./list/FolderColumn";
import { type SidebarFolder, toFolderQuery } from "./list/folders";
import { MessageList } from "./list/MessageList";
import type { MarkMessage } from "./messageMarkButtons";
import { ReadingPane } from "./reading/ReadingPane";

const NO_IDS: ReadonlySet<string> = new Set();

/** Reads and changes the messages in the user's own mailboxes. Kavlo doesn't store them. */
export function EmailModuleView() {
  const accountsQuery = useEmailAccounts();
  const [selectedAccountId, setSelectedAccountId] = useState<string>();
  const [folder, setFolder] = useState<SidebarFolder>("INBOX");
  const [search, setSearch] = useState("");
  const [openedMessage, setOpenedMessage] = useState<EmailMessage>();
  const [selectedIds, setSelectedIds] = useState(NO_IDS);
  const [movedIds, setMovedIds] = useState(NO_IDS);
  const [login, setLogin] = useDialogState("login", EMPTY_LOGIN);
  const [isConnectDialogOpen, setIsConnectDialogOpen] = useState(false);
  const [composeProps, setComposeProps] = useState<{
    mode: ComposeMode;
    source?: EmailMessage;
    accountId: string;
    selfAddress: string;
  }>();

  const account = accountsQuery.data?.find(({ id }) => id === selectedAccountId) ?? accountsQuery.data?.[0];
  const messagesQuery = useEmailMessages(account?.id, { ...toFolderQuery(folder), search });
  const threadQuery = useEmailThread(openedMessage?.id);
  // Requested after the messages, because a mailbox handles one request after another.
  const folderCountsQuery = useEmailFolderCounts(account?.id);
  const updateFlags = useUpdateEmailFlags();

  // The latest version of the opened message. The thread may still be loading, and the list may not contain the
  // message any more.
  const currentMessage =
    openedMessage &&
    [
      ...(threadQuery.data ?? []),
      ...(messagesQuery.data?.pages.flatMap(({ items }) => items) ?? []),
      openedMessage,
    ].find(({ id }) => id === openedMessage.id);

  const panes = useRef<HTMLDivElement>(null);
  const findElement = (selector: string) => panes.current?.querySelector<HTMLElement>(selector);
  function openMessage(message: EmailMessage, isByKeyboard: boolean) {
    setOpenedMessage(message);
    // The Tab key then moves to the buttons of the message, and not through the rest of the list.
    if (isByKeyboard) findElement("[aria-label=Message]")?.focus();
    // Sent after the request for the thread, which the user is waiting for. If it fails, the message stays unread.
    if (!message.isRead) queueMicrotask(() => updateFlags.mutate({ id: message.id, isRead: true }));
  }
  const markMessage: MarkMessage = (changedFlags) => {
    if (isRepeatedClick()) return;
    updateFlags.mutateAsync(changedFlags).catch((error) => showErrorToast("Could not mark message", error));
  };
  function hideMovedMessages(ids: string[]) {
    setOpenedMessage((message) => (message && ids.includes(message.id) ? undefined : message));
    setMovedIds((previous) => new Set([...previous, ...ids]));
  }
  /**
   * Moves the focus from the opened message to its row in the list. When the row is removed, the next row gets the
   * focus.
   */
  function moveFocusToList() {
    if (!findElement("[aria-label=Message]")?.contains(getFocusedElement())) return;
    (findElement("li[aria-current] > button") ?? findElement("li > button"))?.focus({ preventScroll: true });
  }
  function openComposeDialog(mode: ComposeMode, source?: EmailMessage) {
    // A reply is sent from the mailbox that contains the message, even if the user has selected another one since.
    const senderAccount = accountsQuery.data?.find(({ id }) => id === source?.accountId) ?? account;
    if (senderAccount)
      setComposeProps({ mode, source, accountId: senderAccount.id, selfAddress: senderAccount.emailAddress });
  }

  const connectDialog = isConnectDialogOpen && (
    <ConnectGmailDialog login={login} onChange={setLogin} onClose={() => setIsConnectDialogOpen(false)} />
  );
  if (!accountsQuery.data && accountsQuery.error && !accountsQuery.isFetching) {
    return (
      <QueryErrorState noun="your mailboxes" error={accountsQuery.error} onRetry={accountsQuery.refetch} />
    );
  }
  if (accountsQuery.data?.length === 0) {
    return (
      <div className="grid min-h-0 flex-1 place-items-center bg-card">
        <EmptyState
          icon={Mail}
          size="lg"
          title="Connect your Gmail account"
          description="Send and receive real email from inside Kavlo — connect a Gmail address with an App Password to get started."
          action={
            <Button variant="primary" size="lg" onClick={() => setIsConnectDialogOpen(true)}>
              <Icon icon={Plug} size={15} />
              Connect Gmail
            </Button>
          }
        />
        {connectDialog}
      </div>
    );
  }
  return (
    <div className="flex min-h-0 flex-1 flex-col bg-card">
      <AccountStrip
        accounts={accountsQuery.data ?? []}
        activeId={account?.id}
        onSelect={(id) => {
          setSelectedAccountId(id);
          setSelectedIds(NO_IDS);
        }}
        onConnect={() => setIsConnectDialogOpen(true)}
      />
      <div ref={panes} className="flex min-h-0 flex-1">
        <FolderColumn
          counts={folderCountsQuery.data}
          activeFolder={folder}
          onSelect={(next) => {
            setFolder(next);
            setOpenedMessage(undefined);
            setSelectedIds(NO_IDS);
          }}
          onCompose={() => openComposeDialog("new")}
        />
        <MessageList
          folder={folder}
          query={messagesQuery}
          movedIds={movedIds}
          search={search}
          onSearch={(text) => {
            setSearch(text);
            setSelectedIds(NO_IDS);
          }}
          openId={openedMessage?.id}
          onOpen={openMessage}
          onMarkMessage={markMessage}
          selectedIds={selectedIds}
          onSelect={(ids) => setSelectedIds(new Set(ids))}
          onMoved={(ids) => {
            setSelectedIds(NO_IDS);
            hideMovedMessages(ids);
          }}
        />
        <ReadingPane
          message={currentMessage}
          threadQuery={threadQuery}
          isInTrash={folder === "Trash"}
          onMarkMessage={markMessage}
          onMoved={(id) => {
            moveFocusToList();
            hideMovedMessages([id]);
          }}
          onWrite={openComposeDialog}
        />
      </div>
      {connectDialog}
      {composeProps && <ComposeDialog {...composeProps} onClose={() => setComposeProps(undefined)} />}
    </div>
  );
}
