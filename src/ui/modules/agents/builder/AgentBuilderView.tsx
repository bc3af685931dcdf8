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
import { type AgentMessage, agentFields, getCompletedSteps, type Step } from "./agentForm";
import { ChannelPickerModal } from "./ChannelPickerModal";
import { EventPickerModal } from "./EventPickerModal";
import { PublishPreviewModal } from "./PublishPreviewModal";
import { RecipientsPickerModal } from "./RecipientsPickerModal";

interface AgentBuilderViewProps {
  module: AgentModule;
  /** Without an id, the screen creates a new agent. */
  ruleId?: string;
}

export function AgentBuilderView({ module, ruleId }: AgentBuilderViewProps) {
  const rules = useAgentRules(module);
  if (ruleId && !rules.data) return <QueryState query={rules} noun="the agent" />;
  return <AgentBuilder module={module} ruleId={ruleId} rules={rules.data ?? []} />;
}

const showInfoToast = (title: string, body?: string) =>
  useToastStore.getState().push({ title, body, tone: "info" });

function AgentBuilder({ module, ruleId, rules }: AgentBuilderViewProps & { rules: readonly AgentRule[] }) {
  /**
   * The id of the new agent after it was saved. If it then can't be published, the next attempt updates this agent
   * instead of creating another one.
   */
  const [createdId, setCreatedId] = useTabState<string | null>("created", null);
  const rule = rules.find(({ id }) => id === (createdId ?? ruleId));
  // If another user deletes the agent, its values stay in the form, so that they can be saved as a new agent.
  const [lastRule, setLastRule] = useState(rule);
  if (rule && rule !== lastRule) setLastRule(rule);
  const form = usePageForm(agentFields, lastRule);
  const { values, set } = form;
  const { triggerEvent, recipientRoles, subject, body } = values;
  const completedSteps = getCompletedSteps(values);
  const isComplete = Object.values(completedSteps).every(Boolean);

  const label = MODULE_LABEL[module];
  useTabTitle(rule ? ruleName(rule) : `New ${label} Agent`);
  const { goBack, label: backLabel } = useBack();

  const create = useCreateAgentRule().mutateAsync;
  const update = useUpdateAgentRule().mutateAsync;
  const setStatus = useSetAgentRuleStatus().mutateAsync;
  /** Replaces the trimmed texts of the form by the typed ones, because spaces in a message may be intended. */
  const restoreSpaces = <Changes extends Partial<AgentMessage>>(
    changes: Changes,
    typedMessage: AgentMessage,
  ): Changes => ({
    ...changes,
    ...(changes.subject && { subject: typedMessage.subject }),
    ...(changes.body && { body: typedMessage.body }),
  });
  async function saveAgent(): Promise<AgentRule> {
    const id = rule?.id ?? createdId;
    if (!id) {
      const created = await create({
        module,
        timing: "immediate",
        ...restoreSpaces(form.filledValues(), values),
      });
      setCreatedId(created.id);
      return created;
    }
    try {
      return await form.update((changes, { values }) => update({ id, ...restoreSpaces(changes, values) }));
    } catch (error) {
      // Another user has deleted the agent. The next attempt creates a new one.
      if (error instanceof ApiError && error.code === "not_found") setCreatedId(null);
      throw error;
    }
  }
  const draftSaving = useSaving(saveAgent, {
    successMessage: { title: "Draft saved", body: "Your draft has been saved." },
    errorTitle: "Could not save agent",
    form,
    close: goBack,
  });
  const publishing = useSaving(
    async () => {
      const { id } = await saveAgent();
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
  const readOnlyReason = useAgentsReadOnlyReason(module);
  const isSaving = draftSaving.isSaving || publishing.isSaving;
  const isSaveDisabled = isSaving || !!readOnlyReason;

  const [dialog, setDialog] = useState<Step | "preview" | "publish">();
  const close = () => setDialog(undefined);
  function openStep(step: Step) {
    if (step === "channel" && !completedSteps.recipients) showInfoToast("Select recipients first");
    else if (step === "action" && !completedSteps.channel) showInfoToast("Select a channel first");
    else setDialog(step);
  }

  return (
    <>
      <DetailHeader
        title={`${rule ? "Edit" : "New"} ${label} Agent`}
        subtitle={readOnlyReason}
        onBack={goBackFromForm}
        backLabel={backLabel}
        actions={
          <>
            <Button
              disabled={isSaveDisabled}
              onClick={() =>
                completedSteps.event && completedSteps.recipients && completedSteps.channel
                  ? draftSaving.save()
                  : showInfoToast("Incomplete", "Configure all 4 steps first.")
              }
            >
              <Icon icon={Save} size={14} />
              Save Draft
            </Button>
            <Button disabled={!isComplete} onClick={() => setDialog("preview")}>
              <Icon icon={Eye} size={14} />
              Preview
            </Button>
            <Button
              variant="primary"
              disabled={isSaveDisabled || !isComplete}
              onClick={() => setDialog("publish")}
            >
              <Icon icon={Send} size={14} />
              Publish
            </Button>
          </>
        }
      />
      <AgentCanvas module={module} agent={values} onOpen={openStep} />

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
          onPublish={(isEnabled) => (isEnabled ? publishing : draftSaving).save()}
        />
      )}
    </>
  );
}
