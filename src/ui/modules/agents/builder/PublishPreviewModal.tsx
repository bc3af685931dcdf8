import { Eye, Info, Send } from "lucide-react";
import { useId, useState } from "react";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { Icon } from "@/ui/kit/Icon";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { STEP_CLASS, type Step } from "./agentForm";
import { MailPreview } from "./MailPreview";

interface PublishPreviewModalProps {
  mode: "preview" | "publish";
  moduleLabel: string;
  triggerLabel: string;
  recipients: string;
  subject: string;
  body: string;
  isSaving: boolean;
  /** If `isEnabled` is false, the agent is only saved, and doesn't run. */
  onPublish: (isEnabled: boolean) => void;
  onClose: () => void;
}

export function PublishPreviewModal({
  mode,
  moduleLabel,
  triggerLabel,
  recipients,
  subject,
  body,
  isSaving,
  onPublish,
  onClose,
}: PublishPreviewModalProps) {
  const [isEnabled, setIsEnabled] = useState(true);
  const switchId = useId();
  return (
    <Dialog
      onClose={onClose}
      isSaving={isSaving}
      title="Preview & Publish"
      subtitle="Review your automation before publishing"
      width={640}
      hasUnsavedInput={!isEnabled}
      footer={
        mode === "preview" ? (
          <Button size="sm" onClick={onClose}>
            Close
          </Button>
        ) : (
          <>
            <Button size="sm" disabled={isSaving} onClick={onClose}>
              Cancel
            </Button>
            <Button size="sm" variant="primary" disabled={isSaving} onClick={() => onPublish(isEnabled)}>
              <Icon icon={Send} size={14} />
              {isSaving ? "Publishing…" : "Publish Agent"}
            </Button>
          </>
        )
      }
    >
      <h3 className="mb-2 font-semibold text-secondary text-small">Agent Summary</h3>
      <ul className="mb-5 grid grid-cols-4 gap-2 enlarged:grid-cols-2">
        <SummaryPill step="event" kind="Trigger" label={moduleLabel} value={triggerLabel} />
        <SummaryPill step="recipients" kind="Recipients" label={recipients} value="Notification targets" />
        <SummaryPill step="channel" kind="Channel" label="Email" value="Delivery channel" />
        <SummaryPill step="action" kind="Action" label="Send Email" value="Immediate delivery" />
      </ul>
      <h3 className="mb-2 flex items-center gap-1.5 font-semibold text-secondary text-small">
        <Icon icon={Eye} size={15} />
        Email Preview
      </h3>
      <MailPreview
        subject={subject}
        body={body}
        caption={<p className="font-semibold text-faint text-micro uppercase tracking-[0.06em]">Subject</p>}
      />
      <p className="my-3 flex items-center gap-2 rounded-control bg-brand-tint px-3 py-2 text-brand text-small">
        <Icon icon={Info} size={15} />
        Placeholders are shown with sample values. Real data is injected when the automation runs.
      </p>
      {mode === "publish" && (
        <div className="flex items-center justify-between gap-4">
          <label htmlFor={switchId} className="font-semibold text-primary">
            Enable Agent on Publish
            <small className="block font-normal text-small text-subtle">
              Start running this automation immediately after saving
            </small>
          </label>
          <ToggleSwitch
            id={switchId}
            aria-label="Enable agent on publish"
            checked={isEnabled}
            onCheckedChange={setIsEnabled}
          />
        </div>
      )}
    </Dialog>
  );
}

interface SummaryPillProps {
  step: Step;
  kind: string;
  label: string;
  value: string;
}

const SummaryPill = ({ step, kind, label, value }: SummaryPillProps) => (
  <li className={cn("min-w-0 rounded-tile border px-3 py-2.5", STEP_CLASS[step])}>
    <p className="font-semibold text-micro uppercase tracking-[0.06em]">{kind}</p>
    <p className="truncate font-bold">{label}</p>
    <p className="truncate text-small">{value}</p>
  </li>
);
