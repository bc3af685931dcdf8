import { Maximize2, Minimize2, Paperclip, Send, X } from "lucide-react";
import { useState } from "react";
import { MAX_MAIL_LENGTH } from "@/contract/constants/emailMessages";
import type { EmailMessage } from "@/contract/emailMessages";
import { mailSizeError } from "@/rules/email/mailSize";
import { type ComposeMode, prefill } from "@/rules/email/prefill";
import { useSendEmail } from "@/ui/data/email";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { RoundButton } from "@/ui/kit/RoundButton";
import { useDialogState, useUnsavedDialogText } from "@/ui/navigation/useDialogState";
import { useSaving } from "@/ui/records/useSaving";
import { formatSize } from "@/ui/records/useStoredFiles";
import { FormattingBar, ToolButton } from "./FormattingBar";
import { MailHeaderField } from "./MailHeaderField";
import { useMailEditor } from "./useMailEditor";
import { useMailFiles } from "./useMailFiles";

const TITLES = { new: "New Message", reply: "Reply", replyAll: "Reply All", forward: "Forward" };
const SAMPLE_ADDRESS = "name@company.example";
const TEXT_TOO_LONG_MESSAGE =
  "The text is too long, including its images. Attach the images as files, or shorten the quoted text.";

const splitAddresses = (text: string) =>
  text
    .split(",")
    .map((address) => address.trim())
    .filter((address) => address !== "");

interface ComposeDialogProps {
  mode: ComposeMode;
  source?: EmailMessage;
  /** The mailbox from which the message is sent. */
  accountId: string;
  /** The e-mail address of this mailbox. */
  selfAddress: string;
  onClose: () => void;
}

/** Writes a new message, a reply or a forward. Its fields are only prefilled once, when the dialog opens. */
export function ComposeDialog({ mode, source, accountId, selfAddress, onClose }: ComposeDialogProps) {
  const [prefilledValues] = useState(() => prefill(mode, source, selfAddress));
  const dialogKey = `${mode} ${source?.id}`;
  const [to, setTo] = useDialogState(`${dialogKey} to`, prefilledValues.to);
  const [copyRecipients, setCopyRecipients] = useDialogState<{ Cc?: string; Bcc?: string }>(
    `${dialogKey} copies`,
    prefilledValues.cc ? { Cc: prefilledValues.cc } : {},
  );
  const [subject, setSubject] = useDialogState(`${dialogKey} subject`, prefilledValues.subject);
  const [isTouched, setIsTouched] = useDialogState(`${dialogKey} touched`, false);
  const [isExpanded, setIsExpanded] = useState(false);
  const { files, notAttached, isAttaching, addFile, removeFile } = useMailFiles(
    dialogKey,
    mode === "forward" ? source : undefined,
  );

  const unsavedBody = useUnsavedDialogText(dialogKey, (): string => editor.getHtml());
  const editor = useMailEditor(unsavedBody ?? prefilledValues.bodyHtml, prefilledValues.to !== "");

  const textFields = [to, copyRecipients.Cc, copyRecipients.Bcc, subject];
  const isEmpty =
    !textFields.some((text) => text?.trim()) && editor.isBlank && files.length === 0 && !isAttaching;

  const sendEmail = useSendEmail();
  const { save, isSaving } = useSaving(
    async () => {
      const bodyHtml = editor.getHtml();
      // Checked before sending, because uploading a message that the server refuses can take minutes.
      const errorMessage =
        bodyHtml.length > MAX_MAIL_LENGTH
          ? TEXT_TOO_LONG_MESSAGE
          : mailSizeError(files.reduce((length, { base64Data }) => length + base64Data.length, 0));
      if (errorMessage) throw new Error(errorMessage);
      return sendEmail.mutateAsync({
        accountId,
        to: splitAddresses(to),
        cc: copyRecipients.Cc?.trim() ? splitAddresses(copyRecipients.Cc) : undefined,
        bcc: copyRecipients.Bcc?.trim() ? splitAddresses(copyRecipients.Bcc) : undefined,
        subject: subject.trim() || "(no subject)",
        bodyHtml,
        inReplyTo: mode === "reply" || mode === "replyAll" ? source?.messageId : undefined,
        attachments:
          files.length > 0
            ? files.map(({ filename, contentType, base64Data }) => ({ filename, contentType, base64Data }))
            : undefined,
      });
    },
    { successMessage: "Message sent", errorTitle: "Could not send message", close: onClose },
  );

  const resizeLabel = isExpanded ? "Collapse" : "Expand";
  return (
    <Dialog
      onClose={onClose}
      // If sending fails, the text must still be there. So the dialog can't be closed until then.
      isSaving={isSaving}
      title={TITLES[mode]}
      width={isExpanded ? 920 : 640}
      headerTone="blue"
      hasPanes
      hasUnsavedInput={isTouched && !isEmpty}
      headerExtra={
        <RoundButton
          icon={isExpanded ? Minimize2 : Maximize2}
          size={32}
          iconSize={15}
          title={resizeLabel}
          aria-label={resizeLabel}
          onClick={() => setIsExpanded(!isExpanded)}
        />
      }
      footer={
        // Disabled while sending, because a file that is attached now wouldn't be sent.
        <fieldset disabled={isSaving} className="flex min-w-0 flex-1 flex-col gap-3">
          {(files.length > 0 || isAttaching || notAttached.length > 0) && (
            <div className="flex max-h-30 flex-wrap items-center gap-2 overflow-y-auto text-control short:max-h-18">
              {notAttached.length > 0 && (
                <span role="status" className="w-full text-warning">
                  Not attached: {notAttached.join(", ")}
                </span>
              )}
              {files.map(({ id, filename, sizeBytes }) => (
                <span
                  key={id}
                  className="flex h-8 items-center gap-2 rounded-control bg-header pr-1 pl-3 text-muted"
                >
                  <Icon icon={Paperclip} size={14} />
                  <span title={filename} className="max-w-50 truncate font-medium text-primary">
                    {filename}
                  </span>
                  <small className="text-subtle text-tiny">{formatSize(sizeBytes)}</small>
                  <RoundButton
                    icon={X}
                    size={24}
                    iconSize={14}
                    surface="bare"
                    aria-label={`Remove ${filename}`}
                    onClick={() => {
                      removeFile(id);
                      // Otherwise, "Send" would get the focus, and the next Space would send the message.
                      editor.restoreFocus();
                    }}
                  />
                </span>
              ))}
              {isAttaching && (
                <span role="status" className="text-subtle">
                  Attaching…
                </span>
              )}
            </div>
          )}
          <div className="flex items-center gap-0.5">
            <Button
              variant="primary"
              className="mr-4"
              disabled={isAttaching || !to.trim()}
              onClick={() => save()}
            >
              <Icon icon={Send} size={14} />
              {isSaving ? "Sending…" : "Send"}
            </Button>
            <FormattingBar onCommand={editor.runCommand} />
            <ToolButton
              icon={Paperclip}
              title="Attach file"
              onClick={() => {
                setIsTouched(true);
                addFile();
              }}
            />
          </div>
        </fieldset>
      }
    >
      <div className="flex min-w-0 flex-1 flex-col" onInput={() => setIsTouched(true)}>
        <MailHeaderField label="To" placeholder="Recipients…" value={to} onChange={setTo}>
          {(["Cc", "Bcc"] as const).map(
            (kind) =>
              copyRecipients[kind] === undefined && (
                <Button
                  key={kind}
                  variant="link"
                  size="sm"
                  className="px-1"
                  onClick={() => setCopyRecipients({ ...copyRecipients, [kind]: "" })}
                >
                  {kind}
                </Button>
              ),
          )}
        </MailHeaderField>
        {(["Cc", "Bcc"] as const).map((kind) => {
          const value = copyRecipients[kind];
          return (
            value !== undefined && (
              <MailHeaderField
                key={kind}
                label={kind}
                placeholder={SAMPLE_ADDRESS}
                value={value}
                // An empty field was just added by the user.
                autoFocus={value === ""}
                onChange={(text) => setCopyRecipients({ ...copyRecipients, [kind]: text })}
                onRemove={() => setCopyRecipients({ ...copyRecipients, [kind]: undefined })}
              />
            )
          );
        })}
        <MailHeaderField label="Subject" placeholder="Subject" value={subject} onChange={setSubject} />
        {/* `contain` stops quoted content from covering other parts of the app. */}
        {/* biome-ignore lint/a11y/useSemanticElements: a `textarea` can't contain formatted text */}
        <div
          {...editor.props}
          role="textbox"
          tabIndex={0}
          contentEditable
          aria-multiline
          aria-label="Message"
          data-placeholder={editor.isBlank ? "Write your email content here…" : undefined}
          className={cn(
            "mr-1 min-h-55 flex-auto overflow-y-auto py-4 pr-2.5 pl-6 text-primary outline-none [contain:content] short:min-h-24",
            "before:pointer-events-none before:absolute before:text-faint before:content-[attr(data-placeholder)]",
            "[&_:is(h1,h2,h3,h4)]:font-bold [&_:is(h1,h2,h3,h4,p)]:my-3",
            "[&_:is(td,th)]:px-0.5 [&_a]:underline [&_ol]:list-decimal [&_ol]:pl-6 [&_ul]:list-disc [&_ul]:pl-6",
            isExpanded ? "max-h-120" : "max-h-80",
          )}
        />
      </div>
    </Dialog>
  );
}
