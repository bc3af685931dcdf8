import { AGENT_RECIPIENT_ROLES, type AgentRecipientRole } from "@/contract/constants/agents";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { HUES } from "@/ui/kit/hues";
import { useDialogState } from "@/ui/navigation/useDialogState";
import { StepDialog } from "./StepDialog";

const GROUPS = [
  { scope: "internal", title: "Internal Team", hue: "blue", badge: "INTERNAL" },
  { scope: "external", title: "External", hue: "orange", badge: "CLIENT" },
] as const;

interface RecipientsPickerModalProps {
  recipientRoles: AgentRecipientRole[];
  /** The roles are in the order in which the user has chosen them. */
  onConfirm: (recipientRoles: AgentRecipientRole[]) => void;
  onClose: () => void;
}

export function RecipientsPickerModal({ recipientRoles, onConfirm, onClose }: RecipientsPickerModalProps) {
  const [chosenRoles, setChosenRoles] = useDialogState("recipients", recipientRoles);
  return (
    <StepDialog
      onClose={onClose}
      title="Select Recipients"
      subtitle="Who should receive this notification?"
      width={480}
      hasUnsavedInput={chosenRoles.join() !== recipientRoles.join()}
      confirmLabel="Select Channel →"
      canConfirm={chosenRoles.length > 0}
      onConfirm={() => onConfirm(chosenRoles)}
    >
      {GROUPS.map(({ scope, title, hue, badge }) => (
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
                checked={chosenRoles.includes(id)}
                onCheckedChange={(isChosen) =>
                  setChosenRoles(
                    isChosen ? [...chosenRoles, id] : chosenRoles.filter((other) => other !== id),
                  )
                }
              />
              {label}
              <Badge variant={hue} className="ml-auto">
                {badge}
              </Badge>
            </label>
          ))}
        </section>
      ))}
    </StepDialog>
  );
}
