import { Save } from "lucide-react";
import type { AgentModule } from "@/contract/constants/agents";
import { useCreateAgentMessageTemplate } from "@/ui/data/agents";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { Icon } from "@/ui/kit/Icon";
import { useSaving } from "@/ui/records/useSaving";
import { type AgentMessage, hasSubjectAndBody } from "./agentForm";

interface SaveAsTemplateProps {
  module: AgentModule;
  message: AgentMessage;
  /** The typed name of the template. Undefined until the user clicks "Save as Template". */
  name: string | undefined;
  onNameChange: (name: string | undefined) => void;
}

/** Saves the message as a template for other agents of the module. */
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
        disabled={!hasSubjectAndBody(message)}
        onClick={() => onNameChange("")}
      >
        <Icon icon={Save} size={14} />
        Save as Template
      </Button>
    );
  }
  const trimmedName = name.trim();
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        save(trimmedName);
      }}
    >
      <Input
        autoFocus
        placeholder="Template name"
        aria-label="Template name"
        value={name}
        onChange={(event) => onNameChange(event.target.value)}
      />
      <Button type="submit" variant="primary" disabled={trimmedName === "" || isSaving}>
        {isSaving ? "Saving…" : "Save"}
      </Button>
      <Button onClick={() => onNameChange(undefined)}>Cancel</Button>
    </form>
  );
}
