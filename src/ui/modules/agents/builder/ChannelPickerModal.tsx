import { Mail } from "lucide-react";
import { Icon } from "@/ui/kit/Icon";
import { RadioRow } from "./RadioRow";
import { StepDialog } from "./StepDialog";

interface ChannelPickerModalProps {
  onConfirm: (channel: "email") => void;
  onClose: () => void;
}

/** E-mail is the only channel so far. */
export const ChannelPickerModal = ({ onConfirm, onClose }: ChannelPickerModalProps) => (
  <StepDialog
    onClose={onClose}
    title="Configure Channel"
    subtitle="Choose one channel for this automation"
    width={460}
    hasUnsavedInput={false}
    confirmLabel="Configure Action →"
    onConfirm={() => onConfirm("email")}
  >
    <p className="mb-2">Select one channel for all recipients in this automation</p>
    <div role="radiogroup" aria-label="Channel" className="-mx-2.5">
      <RadioRow name="channel" isChosen onChoose={() => {}}>
        <Icon icon={Mail} size={18} />
        <span>
          Email
          <small className="block font-normal text-small text-subtle">
            Sends from your connected email account
          </small>
        </span>
      </RadioRow>
    </div>
  </StepDialog>
);
