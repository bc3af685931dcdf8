import { EyeOff, Info, MessagesSquare, Users } from "lucide-react";
import type { ReactNode } from "react";
import type { AccessControlSettings } from "@/contract/constants/settings";
import { useSetting, useSettingQuery } from "@/ui/data/settings";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { Icon } from "@/ui/kit/Icon";
import { AppliesToFirmNote } from "@/ui/modules/settings/AppliesToFirmNote";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { QueryState } from "@/ui/records/QueryState";

type ChoiceField = Exclude<keyof AccessControlSettings, "passwordMasking">;
interface ChoiceSetting {
  label: string;
  hint: string;
  /** The label of each value. */
  options: Record<string, string>;
  disabled?: true;
}

const VISIBILITY_SETTINGS: { [Field in ChoiceField]?: ChoiceSetting } = {
  clientAccessRestriction: {
    label: "Client Access Restriction",
    hint: "Controls who can see which clients in the Clients list.",
    options: { assigned: "Only assigned users", all: "All users" },
  },
  leadsAccessRestriction: {
    label: "Leads Access Restriction",
    hint: "Controls who can see which leads in the Leads list.",
    options: { assigned: "Only assigned users", all: "All users" },
  },
  taskAccessRestriction: {
    label: "Task Access Restriction",
    hint: "Controls who can see which tasks — in the Task module, the Task Summary dashboard, and each client's Tasks tab.",
    options: { assigned: "Only assigned/reviewing users", all: "All users" },
  },
  taskCompletionRestriction: {
    label: "Task Completion Restriction",
    hint: "When Require compliance is on, a task can't be marked Completed while it still has an unchecked checklist item.",
    options: { compliance: "Require compliance", none: "No restriction" },
  },
};

const COMMUNICATION_SETTINGS: { [Field in ChoiceField]?: ChoiceSetting } = {
  whatsappContacts: {
    label: "WhatsApp",
    hint: "Not available yet — no WhatsApp integration is connected.",
    options: { primary: "Primary contact", all: "All contacts" },
    disabled: true,
  },
  emailContacts: {
    label: "Email",
    hint: "Who Agent rule emails sent to a client are addressed to.",
    options: { primary: "Primary contact", all: "All contacts" },
  },
};

const changeAccessControls = (changes: Partial<AccessControlSettings>) =>
  changeSettingOrShowError("access_controls", (stored) => ({ ...stored, ...changes }));

/** Settings for which records staff members see, which contacts get messages, and how passwords are protected. */
export function AccessControlsView() {
  const { passwordMasking } = useSetting("access_controls");
  return (
    <QueryState query={useSettingQuery("access_controls")} noun="access controls">
      <SettingsCard
        title="Visibility & access"
        subtitle="Restriction rules for clients, leads, and task completion."
        icon={Users}
        hue="blue"
      >
        <ChoiceRows settings={VISIBILITY_SETTINGS} />
      </SettingsCard>
      <SettingsCard
        title="Client communication"
        subtitle="Choose which contacts receive WhatsApp and email messages."
        icon={MessagesSquare}
        hue="teal"
      >
        <ChoiceRows settings={COMMUNICATION_SETTINGS} />
      </SettingsCard>
      <SettingsCard
        title="Workflow & security"
        subtitle="Add guardrails for sensitive data across your organization."
        icon={EyeOff}
        hue="red"
      >
        <Row
          label="Password Masking"
          hint="When on, revealing a saved password requires the separate Reveal Password permission. When off, anyone who can view passwords can reveal them directly."
        >
          <ToggleSwitch
            size="sm"
            aria-label="Password Masking"
            checked={passwordMasking}
            onCheckedChange={(isOn) => changeAccessControls({ passwordMasking: isOn })}
          />
        </Row>
      </SettingsCard>
      <AppliesToFirmNote>Changes apply to your whole organization, immediately.</AppliesToFirmNote>
    </QueryState>
  );
}

function ChoiceRows({ settings }: { settings: { [Field in ChoiceField]?: ChoiceSetting } }) {
  const accessControls = useSetting("access_controls");
  return (Object.entries(settings) as [ChoiceField, ChoiceSetting][]).map(
    ([field, { label, hint, options, disabled }]) => (
      <Row key={field} label={label} hint={hint}>
        <PillRadioGroup
          aria-label={label}
          options={Object.values(options)}
          value={options[accessControls[field]]}
          disabled={disabled}
          onValueChange={(selectedLabel) =>
            changeAccessControls({
              [field]: Object.keys(options).find((value) => options[value] === selectedLabel),
            })
          }
        />
      </Row>
    ),
  );
}

interface RowProps {
  label: string;
  hint: string;
  children: ReactNode;
}

const Row = ({ label, hint, children }: RowProps) => (
  <div className="flex min-h-13 items-center gap-2 border-faintest px-3.5 py-2 not-last:border-b">
    <span className="font-semibold text-primary">{label}</span>
    <span role="img" aria-label={hint} title={hint} className="mr-auto text-faint">
      <Icon icon={Info} size={14} />
    </span>
    {children}
  </div>
);
