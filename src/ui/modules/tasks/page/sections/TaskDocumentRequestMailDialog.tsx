import { Maximize2, Minus, Paperclip, Trash2, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { ClientContact } from "@/contract/clientContacts";
import type { TaskDocumentRequest } from "@/contract/taskDocumentRequests";
import type { Task } from "@/contract/tasks";
import {
  buildDocumentRequestMessage,
  generatedParts,
  replaceGeneratedParts,
} from "@/rules/tasks/documentRequestMail";
import { useAuthStore } from "@/ui/data/authStore";
import { useClientContactsList } from "@/ui/data/clientContacts";
import { useSetting } from "@/ui/data/settings";
import { useSendTaskDocumentRequestEmail } from "@/ui/data/taskDocumentRequests";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { CheckboxOption } from "@/ui/kit/fields/MultiSelect";
import { Select } from "@/ui/kit/fields/Select";
import { SelectList, SelectPopover } from "@/ui/kit/fields/SelectPopover";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { IconButton } from "@/ui/kit/IconButton";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { RoundButton } from "@/ui/kit/RoundButton";
import { fullName } from "@/ui/kit/text";
import { useSectionState } from "@/ui/modules/tasks/page/sectionState";
import { useDraft } from "@/ui/navigation/useDraft";
import { UnavailableRecordNote, useKeepRecordOpen } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

interface TaskDocumentRequestMailDialogProps {
  task: Task;
  requests: readonly TaskDocumentRequest[];
  /** When the user has just asked for it, and not only come back to where he left it open. */
  takesFocus: boolean;
  onClose: () => void;
}

/** The one who is asked first. */
const primaryOf = (contacts: readonly ClientContact[]) =>
  contacts.find(({ isPrimary }) => isPrimary) ?? contacts[0];
const reachable = (contacts: readonly ClientContact[]) => contacts.filter(({ email }) => email);

/** What the user has made of the mail. All else of it is written anew at each opening. */
interface MailDraft {
  contactIds?: string[];
  subject?: string;
  body?: string;
  /** What stood in the body, of what may change. */
  parts?: string[];
}

/**
 * A mail that asks the client for what is missing, in a window that leaves the page free. What the user changes in it
 * lasts until it is sent.
 */
export function TaskDocumentRequestMailDialog({
  task,
  requests,
  takesFocus,
  onClose,
}: TaskDocumentRequestMailDialogProps) {
  const { userName: staffName, hasClientPortal } = useAuthStore();
  const { data: contacts = [] } = useClientContactsList(task.clientId);
  const [isMinimised, setIsMinimised] = useSectionState("mail.isMinimised", false);
  const [draft, setDraft] = useDraft<MailDraft>(`task ${task.id} mail`);
  const gone = useKeepRecordOpen(draft !== undefined && !isMinimised);
  const change = (changes: MailDraft) => setDraft({ ...draft, ...changes });
  const [prepared] = useState({
    clientName: task.businessName ?? "—",
    taskName: task.name,
    dueDate: task.targetDate,
    pending: requests.filter(({ received }) => !received).map(({ name }) => name),
    staffName,
  });
  const { contactIds: chosenIds, subject = `Urgent: Documents needed for ${task.name}` } = draft ?? {};

  const chosen = reachable(contacts).filter((contact) =>
    chosenIds ? chosenIds.includes(contact.id) : contact === primaryOf(contacts),
  );
  const isPartOpen = useSetting("client_portal.access")?.documentRequests !== false;
  const hasPortal = hasClientPortal && isPartOpen && chosen.every(({ hasPortalAccess }) => hasPortalAccess);
  const parts = generatedParts({ ...prepared, hasPortal });
  const body =
    draft?.body === undefined
      ? buildDocumentRequestMessage({ ...prepared, hasPortal })
      : replaceGeneratedParts(draft.body, draft.parts ?? parts, parts);
  const to = chosen.map(({ email }) => email!);
  const recipients = to.join(", ");

  const sendMail = useSendTaskDocumentRequestEmail().mutateAsync;
  const { save, isSaving } = useSaving(() => sendMail({ taskId: task.id, to, subject, body }), {
    successMessage: { title: "Email sent", body: `Document request sent to ${recipients}.` },
    errorTitle: "Could not send email",
    close: () => {
      setDraft(undefined);
      onClose();
    },
  });
  const send = () =>
    to.length > 0
      ? save()
      : useToastStore
          .getState()
          .push({ title: "Add a recipient", body: "Select a contact to send to.", tone: "danger" });

  const panel = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (takesFocus) panel.current?.focus();
  }, [takesFocus]);

  return createPortal(
    <div
      ref={panel}
      role="dialog"
      aria-label="Task status Mail"
      tabIndex={-1}
      className="fixed right-6 bottom-0 z-5 flex max-h-[calc(100vh-54px)] w-140 flex-col overflow-hidden rounded-t-card bg-card shadow-dialog outline-none"
      // An open list closes first.
      onKeyDown={(event) => event.key === "Escape" && !event.defaultPrevented && onClose()}
    >
      <header className="flex h-10 shrink-0 items-center bg-chrome pr-2 pl-4">
        <h2 className="flex-1 font-semibold text-chrome">Task status Mail</h2>
        <RoundButton
          icon={Minus}
          size={28}
          surface="chrome"
          aria-label={isMinimised ? "Show the mail" : "Minimise"}
          aria-expanded={!isMinimised}
          onClick={() => setIsMinimised(!isMinimised)}
        />
        <RoundButton
          icon={Maximize2}
          size={28}
          iconSize={13}
          surface="chrome"
          aria-label="Maximise"
          disabled
          title="Coming soon"
          className="disabled:opacity-50"
        />
        <RoundButton icon={X} size={28} surface="chrome" aria-label="Close" onClick={onClose} />
      </header>
      {!isMinimised && (
        <>
          <div className="flex min-h-0 flex-col gap-2 overflow-y-auto p-4">
            <div className="flex items-center gap-2">
              <span className="w-14 shrink-0 text-subtle">To:</span>
              <SelectPopover aria-label="To" label={recipients} placeholder="Select …">
                {() => (
                  <ContactChoice
                    clientId={task.clientId}
                    chosenIds={chosen.map(({ id }) => id)}
                    onChoose={(contactIds) => change({ contactIds })}
                  />
                )}
              </SelectPopover>
              <span className="shrink-0 text-faint" title="Coming soon">
                Cc
              </span>
            </div>
            <div className="flex items-center gap-2">
              <label htmlFor="mail-subject" className="w-14 shrink-0 text-subtle">
                Subject:
              </label>
              <Input
                id="mail-subject"
                value={subject}
                onChange={({ target }) => change({ subject: target.value })}
              />
              <div className="w-44 shrink-0">
                <Select
                  aria-label="Template"
                  options={[{ value: "taskDocuments", label: "Task Documents …" }]}
                  value="taskDocuments"
                />
              </div>
            </div>
            <Textarea
              aria-label="Message"
              rows={14}
              className="min-h-24 resize-none!"
              value={body}
              onChange={({ target }) => change({ body: target.value, parts })}
            />
          </div>
          <footer className="flex shrink-0 items-center gap-2 border-faint border-t px-4 py-2.5">
            <Button variant="primary" disabled={isSaving || !!gone} onClick={send}>
              {isSaving ? "Sending…" : "Send"}
            </Button>
            <IconButton icon={Paperclip} size="icon" aria-label="Attach file" disabled title="Coming soon" />
            {gone && <UnavailableRecordNote reason={gone} />}
            <IconButton
              icon={Trash2}
              size="icon"
              className="ml-auto"
              title="Close"
              aria-label="Put the mail away"
              onClick={onClose}
            />
          </footer>
        </>
      )}
    </div>,
    document.body,
  );
}

interface ContactChoiceProps {
  clientId: string;
  chosenIds: string[];
  onChoose: (ids: string[]) => void;
}

function ContactChoice({ clientId, chosenIds, onChoose }: ContactChoiceProps) {
  // Of its own: whoever opens the list isn't drawn again when the load fails.
  const query = useClientContactsList(clientId);
  const contacts = reachable(query.data ?? []);
  if (contacts.length === 0) {
    return (
      <QueryState query={query} noun="contacts">
        <p className="px-3.5 py-3 text-faint">No contacts with an email on file for this client.</p>
      </QueryState>
    );
  }
  return (
    <SelectList rows={contacts}>
      {(contact) => (
        <CheckboxOption key={contact.id} value={contact.id} values={chosenIds} onValuesChange={onChoose}>
          <span className="flex items-center gap-2 text-primary">
            {fullName(contact).trim() || "Unnamed contact"}
            {contact.isPrimary && <Badge variant="blue">Primary</Badge>}
          </span>
          <span className="block text-small text-subtle">{contact.email}</span>
        </CheckboxOption>
      )}
    </SelectList>
  );
}
