import { TriangleAlert, Zap } from "lucide-react";
import { type RefObject, useEffect, useRef, useState } from "react";
import {
  AGENT_MESSAGE_VARIABLES,
  type AgentModule,
  type AgentRecipientRole,
} from "@/contract/constants/agents";
import { recipientLabels } from "@/rules/agents/labels";
import { cn } from "@/ui/kit/cn";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { Icon } from "@/ui/kit/Icon";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { type AgentMessage, hasSubjectAndBody } from "./agentForm";
import { MailPreview } from "./MailPreview";
import { SaveAsTemplate } from "./SaveAsTemplate";
import { StepDialog } from "./StepDialog";
import { TemplatesPanel } from "./TemplatesPanel";

const TABS = [
  { id: "write", label: "Write" },
  { id: "preview", label: "Preview" },
];

interface ComposerProps {
  module: AgentModule;
  recipientRoles: AgentRecipientRole[];
  message: AgentMessage;
  /** Called with the texts that the user has changed. */
  onDone: (changes: Partial<AgentMessage>) => void;
  onClose: () => void;
}

/**
 * The dialog for an agent's message. After it was closed, it remembers whether the templates were shown and which field
 * had the focus.
 */
export function ActionComposerModal({ isOpen, ...composer }: ComposerProps & { isOpen: boolean }) {
  const [showsTemplates, setShowsTemplates] = useState(true);
  const lastField = useRef<keyof AgentMessage>("body");
  if (!isOpen) return null;
  return (
    <MessageDialog
      {...composer}
      showsTemplates={showsTemplates}
      onToggleTemplates={() => setShowsTemplates(!showsTemplates)}
      lastField={lastField}
    />
  );
}

interface MessageDialogProps extends ComposerProps {
  showsTemplates: boolean;
  onToggleTemplates: () => void;
  /** The field that had the focus last. Variables are inserted there. */
  lastField: RefObject<keyof AgentMessage>;
}

function MessageDialog({
  module,
  recipientRoles,
  message: originalMessage,
  onDone,
  onClose,
  showsTemplates,
  onToggleTemplates,
  lastField,
}: MessageDialogProps) {
  const [changes, setChanges] = useDialogState<Partial<AgentMessage>>("message", {});
  const message = { ...originalMessage, ...changes };
  const changeMessage = (newTexts: Partial<AgentMessage>) => setChanges((now) => ({ ...now, ...newTexts }));
  const [tab, setTab] = useState("write");
  const [templateName, setTemplateName] = useDialogState<string | undefined>("template name", undefined);

  const subjectField = useRef<HTMLInputElement>(null);
  const bodyField = useRef<HTMLTextAreaElement>(null);
  // Moves the cursor to the end of each text, so that variables are appended until the user clicks into the text.
  useEffect(() => {
    if (tab === "preview") return;
    for (const { current } of [subjectField, bodyField]) {
      const end = current!.value.length;
      current!.setSelectionRange(end, end);
    }
  }, [tab]);
  function insertVariable(token: string) {
    const field = (lastField.current === "subject" ? subjectField : bodyField).current!;
    const cursor = field.selectionStart ?? field.value.length;
    field.focus();
    // If text is selected, the variable is inserted before it and doesn't replace it.
    field.setSelectionRange(cursor, cursor);
    // Unlike a changed value, text that is inserted in this way can be undone with Ctrl+Z.
    document.execCommand("insertText", false, `{{${token}}}`);
  }
  const fieldProps = (name: keyof AgentMessage) => ({
    value: message[name],
    onFocus: () => {
      lastField.current = name;
    },
    onChange: ({ target }: { target: { value: string } }) => changeMessage({ [name]: target.value }),
  });

  return (
    <StepDialog
      onClose={onClose}
      title="Configure Action"
      subtitle="Write your message and set delivery"
      width={620}
      hasUnsavedInput={
        message.subject !== originalMessage.subject ||
        message.body !== originalMessage.body ||
        !!templateName?.trim()
      }
      confirmLabel="Done"
      canConfirm={hasSubjectAndBody(message)}
      onConfirm={() => onDone(changes)}
    >
      <div className="grid gap-3">
        <ul className="grid grid-cols-2 overflow-hidden rounded-card border border-brand-tint">
          <DeliveryInfo title="Immediate" note="Sent instantly when event triggers" isHighlighted />
          <DeliveryInfo
            title="Email"
            note={`Sending to: ${recipientLabels(recipientRoles).toLowerCase() || "—"}`}
          />
        </ul>
        {!hasSubjectAndBody(message) && (
          <p className="flex items-center gap-2 rounded-control bg-warning-tint px-3 py-2 text-small text-warning">
            <Icon icon={TriangleAlert} size={15} />
            Add a subject and body to continue
          </p>
        )}
        <TemplatesPanel
          module={module}
          isExpanded={showsTemplates}
          onToggle={onToggleTemplates}
          onUse={({ subject, body }) => changeMessage({ subject: subject ?? "", body: body ?? "" })}
        />
        <SegmentedTabs variant="pill" aria-label="Message" items={TABS} value={tab} onValueChange={setTab} />
        {tab === "preview" ? (
          <MailPreview {...message} />
        ) : (
          <>
            <FormField label="Subject">
              <Input
                {...fieldProps("subject")}
                ref={subjectField}
                placeholder="e.g., Notification: {{task_name}}"
              />
            </FormField>
            <FormField label="Body">
              <Textarea
                {...fieldProps("body")}
                ref={bodyField}
                rows={5}
                placeholder={"Dear {{recipient_name}},\n\nMessage here..."}
              />
            </FormField>
            <SaveAsTemplate
              module={module}
              message={message}
              name={templateName}
              onNameChange={setTemplateName}
            />
            <section>
              <h3 className="mb-1 font-medium text-secondary text-small">Insert Variable</h3>
              <div className="flex max-h-40 flex-wrap gap-1.5 overflow-y-auto">
                {AGENT_MESSAGE_VARIABLES.map(({ token, label }) => (
                  <button
                    key={token}
                    type="button"
                    onClick={() => insertVariable(token)}
                    className="h-6.5 rounded-full bg-search px-2.5 text-secondary text-small hover:bg-search-hover focus-visible:-outline-offset-2"
                  >
                    {label}
                  </button>
                ))}
              </div>
            </section>
          </>
        )}
      </div>
    </StepDialog>
  );
}

interface DeliveryInfoProps {
  title: string;
  note: string;
  isHighlighted?: boolean;
}

const DeliveryInfo = ({ title, note, isHighlighted }: DeliveryInfoProps) => (
  <li
    className={cn(
      "flex min-w-0 items-center gap-3 border-brand-tint px-3 py-2.5 not-first:border-l",
      isHighlighted && "bg-brand-tint",
    )}
  >
    <Icon icon={Zap} size={18} color="brand" />
    <div className="min-w-0">
      <p className="font-semibold text-primary">{title}</p>
      <p className="truncate text-small text-subtle">{note}</p>
    </div>
  </li>
);
