import { Maximize2, Minus, Paperclip, Trash2, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { ClientContact } from "@/contract/clientContacts";
import type { TaskDocumentRequest } from "@/contract/taskDocumentRequests";
import type { Task } from "@/contract/tasks";
import {
  buildDocumentRequestMessage,
  createGeneratedMailParts,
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
  /** False if the mail was already open when the user returned to the section. */
  autoFocus: boolean;
  onClose: () => void;
}

/** Returns the contact to whom the mail is addressed by default. */
const getPrimaryContact = (contacts: readonly ClientContact[]) =>
  contacts.find(({ isPrimary }) => isPrimary) ?? contacts[0];
const filterByEmailAddress = (contacts: readonly ClientContact[]) => contacts.filter(({ email }) => email);

/** The parts of the mail that the user has changed. All others are generated each time the mail opens. */
interface MailDraft {
  contactIds?: string[];
  subject?: string;
  body?: string;
  /** The generated parts of `body`, such as the list of documents. Outdated parts are replaced. */
  parts?: string[];
}

/**
 * A mail that requests the missing documents from the client. The page behind it can still be used. The user's changes
 * are kept until the mail is sent.
 */
export function TaskDocumentRequestMailDialog({
  task,
  requests,
  autoFocus,
  onClose,
}: TaskDocumentRequestMailDialogProps) {
  const { userName: staffName, hasClientPortal } = useAuthStore();
  const { data: contacts = [] } = useClientContactsList(task.clientId);
  const [isMinimised, setIsMinimised] = useSectionState("mail.isMinimised", false);
  const [draft, setDraft] = useDraft<MailDraft>(`task ${task.id} mail`);
  const unavailableReason = useKeepRecordOpen(draft !== undefined && !isMinimised);
  const changeDraft = (changes: MailDraft) => setDraft({ ...draft, ...changes });
  const [mailData] = useState({
    clientName: task.businessName ?? "—",
    taskName: task.name,
    dueDate: task.targetDate,
    pending: requests.filter(({ received }) => !received).map(({ name }) => name),
    staffName,
  });
  const { contactIds: selectedIds, subject = `Urgent: Documents needed for ${task.name}` } = draft ?? {};

  const selectedContacts = filterByEmailAddress(contacts).filter((contact) =>
    selectedIds ? selectedIds.includes(contact.id) : contact === getPrimaryContact(contacts),
  );
  const arePortalRequestsEnabled = useSetting("client_portal.access")?.documentRequests !== false;
  const hasPortal =
    hasClientPortal &&
    arePortalRequestsEnabled &&
    selectedContacts.every(({ hasPortalAccess }) => hasPortalAccess);
  const parts = createGeneratedMailParts({ ...mailData, hasPortal });
  const body =
    draft?.body === undefined
      ? buildDocumentRequestMessage({ ...mailData, hasPortal })
      : replaceGeneratedParts(draft.body, draft.parts ?? parts, parts);
  const addresses = selectedContacts.map(({ email }) => email!);
  const addressText = addresses.join(", ");

  const sendMail = useSendTaskDocumentRequestEmail().mutateAsync;
  const { save, isSaving } = useSaving(() => sendMail({ taskId: task.id, to: addresses, subject, body }), {
    successMessage: { title: "Email sent", body: `Document request sent to ${addressText}.` },
    errorTitle: "Could not send email",
    close: () => {
      setDraft(undefined);
      onClose();
    },
  });
  const send = () =>
    addresses.length > 0
      ? save()
      : useToastStore
          .getState()
          .push({ title: "Add a recipient", body: "Select a contact to send to.", tone: "danger" });

  const panel = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (autoFocus) panel.current?.focus();
  }, [autoFocus]);

  return createPortal(
    <div
      ref={panel}
      role="dialog"
      aria-label="Task status Mail"
      tabIndex={-1}
      className="fixed right-6 bottom-0 z-5 flex max-h-[calc(100vh-54px)] w-140 flex-col overflow-hidden rounded-t-card bg-card shadow-dialog outline-none"
      // If the list of contacts is open, Escape only closes the list.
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
              <SelectPopover aria-label="To" label={addressText} placeholder="Select …">
                {() => (
                  <ContactList
                    clientId={task.clientId}
                    selectedIds={selectedContacts.map(({ id }) => id)}
                    onSelectionChange={(contactIds) => changeDraft({ contactIds })}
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
                onChange={({ target }) => changeDraft({ subject: target.value })}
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
              onChange={({ target }) => changeDraft({ body: target.value, parts })}
            />
          </div>
          <footer className="flex shrink-0 items-center gap-2 border-faint border-t px-4 py-2.5">
            <Button variant="primary" disabled={isSaving || !!unavailableReason} onClick={send}>
              {isSaving ? "Sending…" : "Send"}
            </Button>
            <IconButton icon={Paperclip} size="icon" aria-label="Attach file" disabled title="Coming soon" />
            {unavailableReason && <UnavailableRecordNote reason={unavailableReason} />}
            <IconButton
              icon={Trash2}
              size="icon"
              className="ml-auto"
              title="Close"
              aria-label="Close the mail"
              onClick={onClose}
            />
          </footer>
        </>
      )}
    </div>,
    document.body,
  );
}

interface ContactListProps {
  clientId: string;
  selectedIds: string[];
  onSelectionChange: (ids: string[]) => void;
}

function ContactList({ clientId, selectedIds, onSelectionChange }: ContactListProps) {
  // Uses its own query. If it got the dialog's query, it wouldn't be rendered again when loading fails.
  const query = useClientContactsList(clientId);
  const contacts = filterByEmailAddress(query.data ?? []);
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
        <CheckboxOption
          key={contact.id}
          value={contact.id}
          values={selectedIds}
          onValuesChange={onSelectionChange}
        >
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
