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
import { activeMention } from "./mentions";
import { TaskPickerPopover } from "./TaskPickerPopover";
import { UnsentVoiceMessages } from "./UnsentVoiceMessages";
import type { useVoiceRecorder } from "./useVoiceRecorder";

interface MessageComposerProps {
  conversation: ChatConversation;
  /** With whom the user talks: his open tasks can be tagged. */
  person?: ChatParticipant;
  mentionCandidates?: readonly ChatParticipant[];
  recorder: ReturnType<typeof useVoiceRecorder>;
}

interface Draft {
  text: string;
  /** It couldn't be sent, and nothing was changed since. */
  cameBack?: boolean;
}
const EMPTY: Draft = { text: "" };

/** Where one writes, and what else can be sent. What was begun stays with its conversation. */
export function MessageComposer({ conversation, person, mentionCandidates, recorder }: MessageComposerProps) {
  const { id: conversationId, clientId } = conversation;
  const place = `chat ${conversationId}`;
  const [{ text, cameBack } = EMPTY, setDraft] = useDraft<Draft>(place);
  const gone = useKeepRecordOpen(text.trim() !== "");
  const [mentioning, setMentioning] = useState<ReturnType<typeof activeMention>>();
  const [picker, setPicker] = useState<"emojis" | "tasks">();
  const field = useRef<HTMLTextAreaElement>(null);
  // Whoever opens a conversation can write at once, behind what he typed earlier.
  useEffect(() => {
    const box = field.current!;
    box.setSelectionRange(box.value.length, box.value.length);
    if (!document.activeElement?.matches("input, textarea")) box.focus({ preventScroll: true });
  }, []);
  const { mutateAsync: sendMessage, isPending: isSending } = useSendMessage();
  const { mutateAsync: upload } = useUploadChatAttachment();
  const attaching = useSaving(
    async () => {
      const file = await pickDocument();
      if (!file) return;
      const kind = file.mimeType.startsWith("image/") ? "image" : "file";
      await upload({ ...file, conversationId, kind });
    },
    { errorTitle: "Could not attach file" },
  );

  async function sendText() {
    const body = text.trim();
    if (!body || gone) return;
    if (body.length > MAX_MESSAGE_LENGTH) {
      useToastStore.getState().push({
        title: "This is too long for one message",
        body: `It has ${formatNumber(body.length)} characters, and ${formatNumber(MAX_MESSAGE_LENGTH)} fit in. Send it in parts, or as a file.`,
        tone: "danger",
      });
      return;
    }
    setDraft(undefined);
    try {
      await sendMessage({ conversationId, body, isRetry: cameBack });
    } catch (error) {
      showErrorToast("Could not send message", error);
      // It stands before the next one that he may have begun, and after those that came back earlier.
      const now = getDraft<Draft>(place) ?? EMPTY;
      const texts = now.cameBack ? [now.text, body] : [body, now.text];
      setDraft({ text: texts.filter(Boolean).join("\n"), cameBack: true });
      // It has moved in the text.
      setMentioning(undefined);
    }
  }

  function tagTask(taskId: string) {
    closePicker();
    sendMessage({ conversationId, taskId }).catch((error) => showErrorToast("Could not send message", error));
  }

  /** In the field itself, which then has its cursor behind it. */
  function insert(words: string, start: number, end: number) {
    const box = field.current!;
    box.setRangeText(words, start, end, "end");
    const { value } = box;
    // Else React, which didn't hear of it, misses that the user deletes it again.
    box.value = value;
    setDraft({ text: value });
    box.focus();
  }

  function mention({ displayName }: ChatParticipant) {
    // What was typed for it, wherever the caret has gone since.
    insert(`@${displayName} `, mentioning!.start, mentioning!.end);
    setMentioning(undefined);
  }

  function closePicker() {
    setPicker(undefined);
    setMentioning(undefined);
    field.current?.focus();
  }

  function onFieldKey(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    if (mentioning) return;
    event.preventDefault();
    if (!event.repeat) sendText();
  }

  const isPicking = picker !== undefined || mentioning !== undefined;
  const recordedFor = recorder.addressee;
  const stopLabel =
    recordedFor && recordedFor.id !== conversationId
      ? `Stop recording for ${recordedFor.title}`
      : "Stop recording";
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes what is open within
    <footer
      className="relative mx-6 mb-5 shrink-0 max-[1200px]:mx-4 max-[1200px]:mb-3"
      onKeyDown={(event) => event.key === "Escape" && isPicking && closePicker()}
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
            if (mentionCandidates) setMentioning(activeMention(target.value, target.selectionStart));
          }}
          onKeyDown={onFieldKey}
          className="field-sizing-content block max-h-32 min-h-11 w-full resize-none bg-transparent px-3.5 py-3 text-primary outline-none short:min-h-9 short:py-2"
        />
        {mentioning && mentionCandidates && (
          <MentionPickerPopover
            query={mentioning.query}
            participants={mentionCandidates}
            onSelect={mention}
            onClose={closePicker}
          />
        )}
        {picker === "emojis" && (
          <EmojiPickerPopover
            onSelect={(emoji) => insert(emoji, field.current!.selectionStart, field.current!.selectionEnd)}
            onClose={closePicker}
          />
        )}
        {picker === "tasks" && (
          <TaskPickerPopover person={person} clientId={clientId} onSelect={tagTask} onClose={closePicker} />
        )}
        {gone && (
          <div className="px-3.5 pb-2">
            <UnavailableRecordNote reason={gone} />
          </div>
        )}
        <div className="flex items-center gap-1 px-2 pb-2 short:pb-1">
          <Tool
            icon={Smile}
            title="Add an emoji"
            aria-expanded={picker === "emojis"}
            onClick={() => setPicker(picker === "emojis" ? undefined : "emojis")}
          />
          <Tool
            icon={Paperclip}
            title="Attach a file"
            disabled={attaching.isSaving}
            onClick={() => attaching.save()}
          />
          <Tool
            icon={ListChecks}
            title="Tag a task"
            aria-expanded={picker === "tasks"}
            onClick={() => setPicker(picker === "tasks" ? undefined : "tasks")}
          />
          <span className="mx-1 h-4 border-popover border-l" />
          {recordedFor ? (
            <Tool icon={Square} title={stopLabel} className="text-danger!" onClick={recorder.stop} />
          ) : (
            <Tool icon={Mic} title="Record a voice message" onClick={() => recorder.start(conversation)} />
          )}
          <Button
            variant="tinted"
            className="ml-auto"
            disabled={!text.trim() || isSending || !!gone}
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

type ToolProps = Omit<Parameters<typeof RoundButton>[0], "aria-label"> & { title: string };
const Tool = (button: ToolProps) => (
  <RoundButton size={32} surface="bare" aria-label={button.title} {...button} />
);
