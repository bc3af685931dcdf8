import { Save } from "lucide-react";
import type { AgentModule } from "@/contract/constants/agents";
import { useCreateAgentMessageTemplate } from "@/ui/data/agents";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { Icon } from "@/ui/kit/Icon";
import { useSaving } from "@/ui/records/useSaving";
import { isWritten, type Message } from "./steps";

interface SaveAsTemplateProps {
  module: AgentModule;
  message: Message;
  /** None until the user wants to save one. */
  name: string | undefined;
  onNameChange: (name: string | undefined) => void;
}

/** Keeps a message for other agents of the module. */
export function SaveAsTemplate({ module, message, name, onNameChange }: SaveAsTemplateProps) {
  const create = useCreateAgentMessageTemplate();
  const { save, isSaving } = useSaving(
    (trimmed: string) =>
      create.mutateAsync({
        module,
        name: trimmed,
        subject: message.subject || undefined,
        body: message.body || undefined,
      }),
    {
      successMessage: "Template saved",
      errorTitle: "Could not save template",
      close: () => onNameChange(undefined),
    },
  );
  if (name === undefined) {
    return (
      <Button
        variant="link"
        className="-ml-3 justify-self-start"
        disabled={!isWritten(message)}
        onClick={() => onNameChange("")}
      >
        <Icon icon={Save} size={14} />
        Save as Template
      </Button>
    );
  }
  const trimmed = name.trim();
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        save(trimmed);
      }}
    >
      <Input
        autoFocus
        placeholder="Template name"
        aria-label="Template name"
        value={name}
        onChange={(event) => onNameChange(event.target.value)}
      />
      <Button type="submit" variant="primary" disabled={trimmed === "" || isSaving}>
        {isSaving ? "Saving…" : "Save"}
      </Button>
      <Button onClick={() => onNameChange(undefined)}>Cancel</Button>
    </form>
  );
}
