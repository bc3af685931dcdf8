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
import { FormattingBar, Tool } from "./FormattingBar";
import { MailLine } from "./MailLine";
import { useMailFiles } from "./useMailFiles";
import { useMailText } from "./useMailText";

const TITLES = { new: "New Message", reply: "Reply", replyAll: "Reply All", forward: "Forward" };
const SAMPLE_ADDRESS = "name@company.example";
const TOO_LONG =
  "Its text is too long, with the pictures in it. Attach pictures as files, or leave out some of what is quoted.";

const addressesIn = (text: string) =>
  text
    .split(",")
    .map((part) => part.trim())
    .filter((part) => part !== "");

interface ComposeDialogProps {
  mode: ComposeMode;
  source?: EmailMessage;
  /** The mailbox that it is sent from, with its address. */
  accountId: string;
  selfAddress: string;
  onClose: () => void;
}

/** Where mail is written. It is filled as it opens: what changes beneath it meanwhile leaves it alone. */
export function ComposeDialog({ mode, source, accountId, selfAddress, onClose }: ComposeDialogProps) {
  const [first] = useState(() => prefill(mode, source, selfAddress));
  const place = `${mode} ${source?.id}`;
  const [to, setTo] = useDialogState(`${place} to`, first.to);
  const [copies, setCopies] = useDialogState<{ Cc?: string; Bcc?: string }>(
    `${place} copies`,
    first.cc ? { Cc: first.cc } : {},
  );
  const [subject, setSubject] = useDialogState(`${place} subject`, first.subject);
  const [isTouched, setIsTouched] = useDialogState(`${place} touched`, false);
  const [isExpanded, setIsExpanded] = useState(false);
  const { files, leftBehind, isAttaching, pick, remove } = useMailFiles(
    place,
    mode === "forward" ? source : undefined,
  );

  const left = useUnsavedDialogText(place, (): string => body.read());
  const body = useMailText(left ?? first.bodyHtml, first.to !== "");

  const lines = [to, copies.Cc, copies.Bcc, subject];
  const isEmpty = !lines.some((line) => line?.trim()) && body.isBlank && files.length === 0 && !isAttaching;

  const send = useSendEmail();
  const { save, isSaving } = useSaving(
    async () => {
      const bodyHtml = body.read();
      // It would take minutes to bring all that to the server, only to hear the same.
      const refusal =
        bodyHtml.length > MAX_MAIL_LENGTH
          ? TOO_LONG
          : mailSizeError(files.reduce((length, { base64Data }) => length + base64Data.length, 0));
      if (refusal) throw new Error(refusal);
      return send.mutateAsync({
        accountId,
        to: addressesIn(to),
        cc: copies.Cc?.trim() ? addressesIn(copies.Cc) : undefined,
        bcc: copies.Bcc?.trim() ? addressesIn(copies.Bcc) : undefined,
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

  const sizing = isExpanded ? "Collapse" : "Expand";
  return (
    <Dialog
      // What can't be sent would be lost.
      onClose={onClose}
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
          title={sizing}
          aria-label={sizing}
          onClick={() => setIsExpanded(!isExpanded)}
        />
      }
      footer={
        // What is attached now wouldn't go along any more.
        <fieldset disabled={isSaving} className="flex min-w-0 flex-1 flex-col gap-3">
          {(files.length > 0 || isAttaching || leftBehind.length > 0) && (
            <div className="flex max-h-30 flex-wrap items-center gap-2 overflow-y-auto text-control short:max-h-18">
              {leftBehind.length > 0 && (
                <span role="status" className="w-full text-warning">
                  Not attached: {leftBehind.join(", ")}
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
                      remove(id);
                      // Else the focus went to "Send", and the next Space sent the mail.
                      body.goOn();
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
            <FormattingBar onCommand={body.edit} />
            <Tool
              icon={Paperclip}
              title="Attach file"
              onClick={() => {
                setIsTouched(true);
                pick();
              }}
            />
          </div>
        </fieldset>
      }
    >
      <div className="flex min-w-0 flex-1 flex-col" onInput={() => setIsTouched(true)}>
        <MailLine label="To" placeholder="Recipients…" value={to} onChange={setTo}>
          {(["Cc", "Bcc"] as const).map(
            (kind) =>
              copies[kind] === undefined && (
                <Button
                  key={kind}
                  variant="link"
                  size="sm"
                  className="px-1"
                  onClick={() => setCopies({ ...copies, [kind]: "" })}
                >
                  {kind}
                </Button>
              ),
          )}
        </MailLine>
        {(["Cc", "Bcc"] as const).map((kind) => {
          const value = copies[kind];
          return (
            value !== undefined && (
              <MailLine
                key={kind}
                label={kind}
                placeholder={SAMPLE_ADDRESS}
                value={value}
                // One that the user has just asked for.
                autoFocus={value === ""}
                onChange={(text) => setCopies({ ...copies, [kind]: text })}
                onRemove={() => setCopies({ ...copies, [kind]: undefined })}
              />
            )
          );
        })}
        <MailLine label="Subject" placeholder="Subject" value={subject} onChange={setSubject} />
        {/* What is quoted may be laid out to lie over the app: it is held within the text. */}
        {/* biome-ignore lint/a11y/useSemanticElements: a text area holds no formatted text */}
        <div
          {...body.props}
          role="textbox"
          tabIndex={0}
          contentEditable
          aria-multiline
          aria-label="Message"
          data-placeholder={body.isBlank ? "Write your email content here…" : undefined}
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
