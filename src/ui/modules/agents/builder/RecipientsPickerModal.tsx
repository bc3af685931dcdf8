import { AGENT_RECIPIENT_ROLES, type AgentRecipientRole } from "@/contract/constants/agents";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { HUES } from "@/ui/kit/hues";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { StepDialog } from "./StepDialog";

const GROUPS = [
  { scope: "internal", title: "Internal Team", hue: "blue", mark: "INTERNAL" },
  { scope: "external", title: "External", hue: "orange", mark: "CLIENT" },
] as const;

interface RecipientsPickerModalProps {
  recipientRoles: AgentRecipientRole[];
  /** Receives them in the order of choosing. */
  onConfirm: (recipientRoles: AgentRecipientRole[]) => void;
  onClose: () => void;
}

export function RecipientsPickerModal({ recipientRoles, onConfirm, onClose }: RecipientsPickerModalProps) {
  const [chosen, setChosen] = useDialogState("recipients", recipientRoles);
  return (
    <StepDialog
      onClose={onClose}
      title="Select Recipients"
      subtitle="Who should receive this notification?"
      width={480}
      hasUnsavedInput={chosen.join() !== recipientRoles.join()}
      confirmLabel="Select Channel →"
      canConfirm={chosen.length > 0}
      onConfirm={() => onConfirm(chosen)}
    >
      {GROUPS.map(({ scope, title, hue, mark }) => (
        <section key={scope} className="mb-4 last:mb-0">
          <h3 className="mb-2 flex items-center gap-2 font-semibold text-secondary text-small">
            <span className={cn("size-2 rounded-full", HUES[hue].solid)} />
            {title}
          </h3>
          {AGENT_RECIPIENT_ROLES.filter((role) => role.scope === scope).map(({ id, label }) => (
            <label
              key={id}
              htmlFor={`recipient-${id}`}
              className="-mx-2.5 flex min-h-8 items-center gap-3 rounded-control px-2.5 py-1.5 text-primary hover:bg-header"
            >
              <Checkbox
                id={`recipient-${id}`}
                aria-label={label}
                checked={chosen.includes(id)}
                onCheckedChange={(isChosen) =>
                  setChosen(isChosen ? [...chosen, id] : chosen.filter((other) => other !== id))
                }
              />
              {label}
              <Badge variant={hue} className="ml-auto">
                {mark}
              </Badge>
            </label>
          ))}
        </section>
      ))}
    </StepDialog>
  );
}
