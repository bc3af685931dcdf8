import { ListChecks, Mic, Paperclip, Send, Smile, Square } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import type { ChatConversation, ChatParticipant } from "@/contract/chat";
import { MAX_MESSAGE_LENGTH } from "@/contract/constants/chat";
import { useSendMessage, useUploadChatAttachment } from "@/ui/data/chat";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { formatNumber } from "@/ui/kit/numbers";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { RoundButton } from "@/ui/kit/RoundButton";
import { getDraft, useDraft } from "@/ui/navigation/useDraft";
import { UnavailableRecordNote, useKeepRecordOpen } from "@/ui/records/OpenRecord";
import { useSaving } from "@/ui/records/useSaving";
import { pickDocument } from "@/ui/records/useStoredFiles";
import { EmojiPickerPopover } from "./EmojiPickerPopover";
import { MentionPickerPopover } from "./MentionPickerPopover";
import { findActiveMention } from "./mentions";
import { TaskPickerPopover } from "./TaskPickerPopover";
import { UnsentVoiceMessages } from "./UnsentVoiceMessages";
import type { useVoiceRecorder } from "./useVoiceRecorder";

interface MessageComposerProps {
  conversation: ChatConversation;
  /** The participant whose open tasks can be tagged. */
  taskParticipant?: ChatParticipant;
  mentionCandidates?: readonly ChatParticipant[];
  recorder: ReturnType<typeof useVoiceRecorder>;
}

interface Draft {
  text: string;
  /** Whether the text couldn't be sent, and hasn't been edited since. */
  isRetry?: boolean;
}
const EMPTY_DRAFT: Draft = { text: "" };

/** The field for a new message, with buttons for emojis, files, tasks and voice messages. */
export function MessageComposer({
  conversation,
  taskParticipant,
  mentionCandidates,
  recorder,
}: MessageComposerProps) {
  const { id: conversationId, clientId } = conversation;
  const draftKey = `chat ${conversationId}`;
  const [{ text, isRetry } = EMPTY_DRAFT, setDraft] = useDraft<Draft>(draftKey);
  const unavailableReason = useKeepRecordOpen(text.trim() !== "");
  const [activeMention, setActiveMention] = useState<ReturnType<typeof findActiveMention>>();
  const [openPicker, setOpenPicker] = useState<"emojis" | "tasks">();
  const field = useRef<HTMLTextAreaElement>(null);
  // Lets the user type as soon as a conversation opens, after the text of the draft.
  useEffect(() => {
    const textarea = field.current!;
    textarea.setSelectionRange(textarea.value.length, textarea.value.length);
    if (!document.activeElement?.matches("input, textarea")) textarea.focus({ preventScroll: true });
  }, []);
  const { mutateAsync: sendMessage, isPending: isSending } = useSendMessage();
  const { mutateAsync: uploadAttachment } = useUploadChatAttachment();
  const fileUpload = useSaving(
    async () => {
      const file = await pickDocument();
      if (!file) return;
      const kind = file.mimeType.startsWith("image/") ? "image" : "file";
      await uploadAttachment({ ...file, conversationId, kind });
    },
    { errorTitle: "Could not attach file" },
  );

  async function sendText() {
    const body = text.trim();
    if (!body || unavailableReason) return;
    if (body.length > MAX_MESSAGE_LENGTH) {
      useToastStore.getState().push({
        title: "This is too long for one message",
        body: `It has ${formatNumber(body.length)} characters. The limit is ${formatNumber(MAX_MESSAGE_LENGTH)}. Send it in parts, or as a file.`,
        tone: "danger",
      });
      return;
    }
    setDraft(undefined);
    try {
      await sendMessage({ conversationId, body, isRetry });
    } catch (error) {
      showErrorToast("Could not send message", error);
      // The text returns to the field: after earlier texts that couldn't be sent, but before newly typed text.
      const currentDraft = getDraft<Draft>(draftKey) ?? EMPTY_DRAFT;
      const texts = currentDraft.isRetry ? [currentDraft.text, body] : [body, currentDraft.text];
      setDraft({ text: texts.filter(Boolean).join("\n"), isRetry: true });
      // The text has changed, so the mention's positions are wrong now.
      setActiveMention(undefined);
    }
  }

  function tagTask(taskId: string) {
    closePicker();
    sendMessage({ conversationId, taskId }).catch((error) => showErrorToast("Could not send message", error));
  }

  /** Replaces the text from `start` to `end`, and puts the cursor after the new text. */
  function insertText(newText: string, start: number, end: number) {
    const textarea = field.current!;
    textarea.setRangeText(newText, start, end, "end");
    const { value } = textarea;
    // Tells React about the new text. Otherwise, it would ignore that the user deletes this text again.
    textarea.value = value;
    setDraft({ text: value });
    textarea.focus();
  }

  function insertMention({ displayName }: ChatParticipant) {
    // Replaces the typed "@" and name, even if the cursor has moved since.
    insertText(`@${displayName} `, activeMention!.start, activeMention!.end);
    setActiveMention(undefined);
  }

  function closePicker() {
    setOpenPicker(undefined);
    setActiveMention(undefined);
    field.current?.focus();
  }

  function onFieldKeyDown(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    if (activeMention) return;
    event.preventDefault();
    if (!event.repeat) sendText();
  }

  const isPickerOpen = openPicker !== undefined || activeMention !== undefined;
  const { recordingConversation } = recorder;
  const stopLabel =
    recordingConversation && recordingConversation.id !== conversationId
      ? `Stop recording for ${recordingConversation.title}`
      : "Stop recording";
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes the open picker
    <footer
      className="relative mx-6 mb-5 shrink-0 max-[1200px]:mx-4 max-[1200px]:mb-3"
      onKeyDown={(event) => event.key === "Escape" && isPickerOpen && closePicker()}
    >
      <div className="rounded-card border border-transparent bg-search has-[textarea:focus-visible]:border-brand has-[textarea:focus-visible]:bg-card has-[textarea:focus-visible]:shadow-focus">
        <UnsentVoiceMessages conversationId={conversationId} />
        <textarea
          ref={field}
          rows={1}
          aria-label="Write a message"
          placeholder="Write a message"
          value={text}
          onChange={({ target }) => {
            setDraft({ text: target.value });
            if (mentionCandidates) setActiveMention(findActiveMention(target.value, target.selectionStart));
          }}
          onKeyDown={onFieldKeyDown}
          className="field-sizing-content block max-h-32 min-h-11 w-full resize-none bg-transparent px-3.5 py-3 text-primary outline-none short:min-h-9 short:py-2"
        />
        {activeMention && mentionCandidates && (
          <MentionPickerPopover
            query={activeMention.query}
            participants={mentionCandidates}
            onSelect={insertMention}
            onClose={closePicker}
          />
        )}
        {openPicker === "emojis" && (
          <EmojiPickerPopover
            onSelect={(emoji) =>
              insertText(emoji, field.current!.selectionStart, field.current!.selectionEnd)
            }
            onClose={closePicker}
          />
        )}
        {openPicker === "tasks" && (
          <TaskPickerPopover
            participant={taskParticipant}
            clientId={clientId}
            onSelect={tagTask}
            onClose={closePicker}
          />
        )}
        {unavailableReason && (
          <div className="px-3.5 pb-2">
            <UnavailableRecordNote reason={unavailableReason} />
          </div>
        )}
        <div className="flex items-center gap-1 px-2 pb-2 short:pb-1">
          <ToolButton
            icon={Smile}
            title="Add an emoji"
            aria-expanded={openPicker === "emojis"}
            onClick={() => setOpenPicker(openPicker === "emojis" ? undefined : "emojis")}
          />
          <ToolButton
            icon={Paperclip}
            title="Attach a file"
            disabled={fileUpload.isSaving}
            onClick={() => fileUpload.save()}
          />
          <ToolButton
            icon={ListChecks}
            title="Tag a task"
            aria-expanded={openPicker === "tasks"}
            onClick={() => setOpenPicker(openPicker === "tasks" ? undefined : "tasks")}
          />
          <span className="mx-1 h-4 border-popover border-l" />
          {recordingConversation ? (
            <ToolButton icon={Square} title={stopLabel} className="text-danger!" onClick={recorder.stop} />
          ) : (
            <ToolButton
              icon={Mic}
              title="Record a voice message"
              onClick={() => recorder.start(conversation)}
            />
          )}
          <Button
            variant="tinted"
            className="ml-auto"
            disabled={!text.trim() || isSending || !!unavailableReason}
            onClick={sendText}
          >
            <Icon icon={Send} size={15} />
            Send
          </Button>
        </div>
      </div>
    </footer>
  );
}

type ToolButtonProps = Omit<Parameters<typeof RoundButton>[0], "aria-label"> & { title: string };
const ToolButton = (button: ToolButtonProps) => (
  <RoundButton size={32} surface="bare" aria-label={button.title} {...button} />
);
