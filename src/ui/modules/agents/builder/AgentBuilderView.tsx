import { Eye, Save, Send } from "lucide-react";
import { useState } from "react";
import type { AgentRule } from "@/contract/agentRules";
import type { AgentModule } from "@/contract/constants/agents";
import { MODULE_LABEL, recipientLabels, ruleName, triggerLabel } from "@/rules/agents/labels";
import {
  useAgentRules,
  useAgentsReadOnlyReason,
  useCreateAgentRule,
  useSetAgentRuleStatus,
  useUpdateAgentRule,
} from "@/ui/data/agents";
import { ApiError } from "@/ui/data/api/ApiError";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { Icon } from "@/ui/kit/Icon";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useBack } from "@/ui/navigation/useBack";
import { useTabState } from "@/ui/navigation/useTabState";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { QueryState } from "@/ui/records/QueryState";
import { usePageForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { ActionComposerModal } from "./ActionComposerModal";
import { AgentCanvas } from "./AgentCanvas";
import { ChannelPickerModal } from "./ChannelPickerModal";
import { EventPickerModal } from "./EventPickerModal";
import { PublishPreviewModal } from "./PublishPreviewModal";
import { RecipientsPickerModal } from "./RecipientsPickerModal";
import { agentFields, doneSteps, type Message, type Step } from "./steps";

interface AgentBuilderViewProps {
  module: AgentModule;
  /** Without it a new agent is built. */
  ruleId?: string;
}

export function AgentBuilderView({ module, ruleId }: AgentBuilderViewProps) {
  const rules = useAgentRules(module);
  if (ruleId && !rules.data) return <QueryState query={rules} noun="the agent" />;
  return <Builder module={module} ruleId={ruleId} rules={rules.data ?? []} />;
}

const tell = (title: string, body?: string) => useToastStore.getState().push({ title, body, tone: "info" });

function Builder({ module, ruleId, rules }: AgentBuilderViewProps & { rules: readonly AgentRule[] }) {
  /** A new agent, once it is stored: when it then can't be published, the next try goes on from here. */
  const [createdId, setCreatedId] = useTabState<string | null>("created", null);
  const rule = rules.find(({ id }) => id === (createdId ?? ruleId));
  // What a colleague deletes leaves its steps here, for a new agent.
  const [lastRule, setLastRule] = useState(rule);
  if (rule && rule !== lastRule) setLastRule(rule);
  const form = usePageForm(agentFields, lastRule);
  const { values, set } = form;
  const { triggerEvent, recipientRoles, subject, body } = values;
  const done = doneSteps(values);
  const isComplete = Object.values(done).every(Boolean);

  const label = MODULE_LABEL[module];
  useTabTitle(rule ? ruleName(rule) : `New ${label} Agent`);
  const { goBack, label: backLabel } = useBack();

  const create = useCreateAgentRule().mutateAsync;
  const update = useUpdateAgentRule().mutateAsync;
  const setStatus = useSetAgentRuleStatus().mutateAsync;
  /** Forms trim their texts, but the blanks of a mail are its writer's. */
  const asTyped = <Sent extends Partial<Message>>(sent: Sent, typed: Message): Sent => ({
    ...sent,
    ...(sent.subject && { subject: typed.subject }),
    ...(sent.body && { body: typed.body }),
  });
  async function store(): Promise<AgentRule> {
    const id = rule?.id ?? createdId;
    if (!id) {
      const created = await create({ module, timing: "immediate", ...asTyped(form.filledValues(), values) });
      setCreatedId(created.id);
      return created;
    }
    try {
      return await form.update((changes, { values }) => update({ id, ...asTyped(changes, values) }));
    } catch (error) {
      // Deleted meanwhile: pressed once more, it is made anew.
      if (error instanceof ApiError && error.code === "not_found") setCreatedId(null);
      throw error;
    }
  }
  const draft = useSaving(store, {
    successMessage: { title: "Draft saved", body: "Your draft has been saved." },
    errorTitle: "Could not save agent",
    form,
    close: goBack,
  });
  const publishing = useSaving(
    async () => {
      const { id } = await store();
      form.markSaved();
      return setStatus({ id, status: "published" });
    },
    {
      successMessage: { title: "Agent published", body: "This agent has been published." },
      errorTitle: "Could not publish agent",
      form,
      close: goBack,
    },
  );
  const whyReadOnly = useAgentsReadOnlyReason(module);
  const isSaving = draft.isSaving || publishing.isSaving;
  const cantSave = isSaving || !!whyReadOnly;

  const [dialog, setDialog] = useState<Step | "preview" | "publish">();
  const close = () => setDialog(undefined);
  function open(step: Step) {
    if (step === "channel" && !done.recipients) tell("Select recipients first");
    else if (step === "action" && !done.channel) tell("Select a channel first");
    else setDialog(step);
  }

  return (
    <>
      <DetailHeader
        title={`${rule ? "Edit" : "New"} ${label} Agent`}
        subtitle={whyReadOnly}
        onBack={goBackFromForm}
        backLabel={backLabel}
        actions={
          <>
            <Button
              disabled={cantSave}
              onClick={() =>
                done.event && done.recipients && done.channel
                  ? draft.save()
                  : tell("Incomplete", "Configure all 4 steps first.")
              }
            >
              <Icon icon={Save} size={14} />
              Save Draft
            </Button>
            <Button disabled={!isComplete} onClick={() => setDialog("preview")}>
              <Icon icon={Eye} size={14} />
              Preview
            </Button>
            <Button variant="primary" disabled={cantSave || !isComplete} onClick={() => setDialog("publish")}>
              <Icon icon={Send} size={14} />
              Publish
            </Button>
          </>
        }
      />
      <AgentCanvas module={module} agent={values} onOpen={open} />

      {dialog === "event" && (
        <EventPickerModal
          module={module}
          triggerEvent={triggerEvent}
          onClose={close}
          onConfirm={(chosen) => {
            set({ triggerEvent: chosen });
            setDialog("recipients");
          }}
        />
      )}
      {dialog === "recipients" && (
        <RecipientsPickerModal
          recipientRoles={recipientRoles}
          onClose={close}
          onConfirm={(chosen) => {
            set({ recipientRoles: chosen });
            setDialog("channel");
          }}
        />
      )}
      {dialog === "channel" && (
        <ChannelPickerModal
          onClose={close}
          onConfirm={(chosen) => {
            set({ channel: chosen });
            setDialog("action");
          }}
        />
      )}
      <ActionComposerModal
        isOpen={dialog === "action"}
        module={module}
        recipientRoles={recipientRoles}
        message={{ subject, body }}
        onClose={close}
        onDone={(changes) => {
          set(changes);
          close();
        }}
      />
      {(dialog === "preview" || dialog === "publish") && (
        <PublishPreviewModal
          mode={dialog}
          moduleLabel={label}
          triggerLabel={triggerLabel(module, triggerEvent)}
          recipients={recipientLabels(recipientRoles)}
          subject={subject}
          body={body}
          isSaving={isSaving}
          onClose={close}
          onPublish={(isEnabled) => (isEnabled ? publishing : draft).save()}
        />
      )}
    </>
  );
}
