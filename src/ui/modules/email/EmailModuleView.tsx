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
import { ConnectGmailDialog, NO_LOGIN } from "./ConnectGmailDialog";
import { ComposeDialog } from "./compose/ComposeDialog";
import { AccountStrip } from "./list/AccountStrip";
import { FolderColumn } from "./list/FolderColumn";
import { placeOf, type SidebarFolder } from "./list/folders";
import { MessageList } from "./list/MessageList";
import type { Mark } from "./marks";
import { ReadingPane } from "./reading/ReadingPane";

const NONE: ReadonlySet<string> = new Set();

/** The mail of one's own mailboxes, read and changed where it lies. */
export function EmailModuleView() {
  const accounts = useEmailAccounts();
  const [accountId, setAccountId] = useState<string>();
  const [folder, setFolder] = useState<SidebarFolder>("INBOX");
  const [search, setSearch] = useState("");
  const [opened, setOpened] = useState<EmailMessage>();
  const [ticked, setTicked] = useState(NONE);
  const [sorted, setSorted] = useState(NONE);
  const [login, setLogin] = useDialogState("login", NO_LOGIN);
  const [isConnecting, setIsConnecting] = useState(false);
  const [writing, setWriting] = useState<{
    mode: ComposeMode;
    source?: EmailMessage;
    accountId: string;
    selfAddress: string;
  }>();

  const account = accounts.data?.find(({ id }) => id === accountId) ?? accounts.data?.[0];
  const list = useEmailMessages(account?.id, { ...placeOf(folder), search });
  const thread = useEmailThread(opened?.id);
  // A mailbox does one thing after the other: the mails are asked for first.
  const counts = useEmailFolderCounts(account?.id);
  const flags = useUpdateEmailFlags();

  // As it is now. The list may no longer hold it, and the conversation not yet.
  const current =
    opened &&
    [...(thread.data ?? []), ...(list.data?.pages.flatMap(({ items }) => items) ?? []), opened].find(
      ({ id }) => id === opened.id,
    );

  const panes = useRef<HTMLDivElement>(null);
  const find = (selector: string) => panes.current?.querySelector<HTMLElement>(selector);
  function open(message: EmailMessage, isByKey: boolean) {
    setOpened(message);
    // The rest of the list doesn't lie between it and its buttons then.
    if (isByKey) find("[aria-label=Message]")?.focus();
    // Nobody asked for it: the mail itself comes first, and when this fails, it is still shown as unread.
    if (!message.isRead) queueMicrotask(() => flags.mutate({ id: message.id, isRead: true }));
  }
  const mark: Mark = (marked) => {
    if (isRepeatedClick()) return;
    flags.mutateAsync(marked).catch((error) => showErrorToast("Could not mark message", error));
  };
  function leave(ids: string[]) {
    setOpened((message) => (message && ids.includes(message.id) ? undefined : message));
    setSorted((before) => new Set([...before, ...ids]));
  }
  /** Whoever put the open mail elsewhere by its buttons goes on in the list: when its row is gone, at the next one. */
  function goOnInList() {
    if (!find("[aria-label=Message]")?.contains(getFocusedElement())) return;
    (find("li[aria-current] > button") ?? find("li > button"))?.focus({ preventScroll: true });
  }
  function write(mode: ComposeMode, source?: EmailMessage) {
    // A mail is answered from the mailbox that it lies in, also when another one has been chosen since.
    const from = accounts.data?.find(({ id }) => id === source?.accountId) ?? account;
    if (from) setWriting({ mode, source, accountId: from.id, selfAddress: from.emailAddress });
  }

  const connecting = isConnecting && (
    <ConnectGmailDialog login={login} onChange={setLogin} onClose={() => setIsConnecting(false)} />
  );
  if (!accounts.data && accounts.error && !accounts.isFetching) {
    return <QueryErrorState noun="your mailboxes" error={accounts.error} onRetry={accounts.refetch} />;
  }
  if (accounts.data?.length === 0) {
    return (
      <div className="grid min-h-0 flex-1 place-items-center bg-card">
        <EmptyState
          icon={Mail}
          size="lg"
          title="Connect your Gmail account"
          description="Send and receive real email from inside Kavlo — connect a Gmail address with an App Password to get started."
          action={
            <Button variant="primary" size="lg" onClick={() => setIsConnecting(true)}>
              <Icon icon={Plug} size={15} />
              Connect Gmail
            </Button>
          }
        />
        {connecting}
      </div>
    );
  }
  return (
    <div className="flex min-h-0 flex-1 flex-col bg-card">
      <AccountStrip
        accounts={accounts.data ?? []}
        activeId={account?.id}
        onSelect={(id) => {
          setAccountId(id);
          setTicked(NONE);
        }}
        onConnect={() => setIsConnecting(true)}
      />
      <div ref={panes} className="flex min-h-0 flex-1">
        <FolderColumn
          counts={counts.data}
          active={folder}
          onSelect={(next) => {
            setFolder(next);
            setOpened(undefined);
            setTicked(NONE);
          }}
          onCompose={() => write("new")}
        />
        <MessageList
          folder={folder}
          query={list}
          sorted={sorted}
          search={search}
          onSearch={(text) => {
            setSearch(text);
            setTicked(NONE);
          }}
          openId={opened?.id}
          onOpen={open}
          onMark={mark}
          ticked={ticked}
          onTick={(ids) => setTicked(new Set(ids))}
          onSorted={(ids) => {
            setTicked(NONE);
            leave(ids);
          }}
        />
        <ReadingPane
          message={current}
          thread={thread}
          isThrownAway={folder === "Trash"}
          onMark={mark}
          onSorted={(id) => {
            goOnInList();
            leave([id]);
          }}
          onWrite={write}
        />
      </div>
      {connecting}
      {writing && <ComposeDialog {...writing} onClose={() => setWriting(undefined)} />}
    </div>
  );
}
