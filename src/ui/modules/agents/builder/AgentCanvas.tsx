import { Check, Mail, Maximize, UserPlus, Users, ZoomIn, ZoomOut } from "lucide-react";
import { type ReactNode, useRef } from "react";
import type { AgentModule } from "@/contract/constants/agents";
import { recipientLabels, triggerLabel } from "@/rules/agents/labels";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { useTabState } from "@/ui/navigation/useTabState";
import { type AgentValues, getCompletedSteps, STEP_CLASS, type Step } from "./agentForm";

const ZOOM_STEP = 1.2;
const MIN_ZOOM = 0.4;
const MAX_ZOOM = 2;
const clampZoom = (zoom: number) => Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, zoom));

interface AgentCanvasProps {
  module: AgentModule;
  agent: AgentValues;
  onOpen: (step: Step) => void;
}

/** The four steps of an agent as a row of cards. A click on a card opens the dialog of its step. */
export function AgentCanvas({ module, agent, onOpen }: AgentCanvasProps) {
  const { triggerEvent, recipientRoles, channel, subject } = agent;
  const completedSteps = getCompletedSteps(agent);
  const eventLabel = triggerEvent && triggerLabel(module, triggerEvent);
  const recipientNames = recipientLabels(recipientRoles);

  const [zoom, setZoom] = useTabState("zoom", 1);
  const canvas = useRef<HTMLDivElement>(null);
  const steps = useRef<HTMLOListElement>(null);
  function fitToWindow() {
    const { width, height } = steps.current!.getBoundingClientRect();
    const { clientWidth, clientHeight } = canvas.current!;
    setZoom(clampZoom(zoom * Math.min(clientWidth / width, clientHeight / height)));
  }

  return (
    <div className="relative flex min-h-0 flex-1 overflow-hidden">
      <div
        ref={canvas}
        className="grid min-w-0 flex-1 overflow-auto bg-[radial-gradient(var(--border-subtle)_1px,transparent_1.5px)] bg-center bg-local bg-size-[24px_24px]"
      >
        <ol ref={steps} style={{ zoom }} className="flex place-self-center px-5 py-30 short:py-22">
          <NodeCard
            step="event"
            kind="Event"
            // The label of an unknown event is its id, which isn't shown as a title.
            title={eventLabel !== triggerEvent ? eventLabel : "Select Event"}
            subtitle={eventLabel ? `When: ${eventLabel}` : "Click to choose a trigger event"}
            isDone={completedSteps.event}
            onOpen={onOpen}
          />
          <NodeCard
            step="recipients"
            kind="Recipient"
            title="Select Recipients"
            subtitle={recipientNames || "Click to set who gets notified"}
            isDone={completedSteps.recipients}
            onOpen={onOpen}
          >
            {completedSteps.recipients && (
              <Callout position="above" icon={Users} title="Team">
                <p className="truncate">{recipientNames}</p>
              </Callout>
            )}
          </NodeCard>
          <NodeCard
            step="channel"
            kind="Channel"
            title={channel ? "Email" : "Select Channel"}
            subtitle={channel ? "Email" : "Click to choose delivery channel"}
            isDone={completedSteps.channel}
            onOpen={onOpen}
          />
          <NodeCard
            step="action"
            kind="Action"
            title="Configure Action"
            subtitle={completedSteps.action ? subject : "Click to write the message"}
            isDone={completedSteps.action}
            onOpen={onOpen}
          >
            {completedSteps.channel && completedSteps.action && (
              <Callout
                position="below"
                icon={Mail}
                title={`${recipientLabels(recipientRoles.slice(0, 1)) || "Recipient"} · Email`}
              >
                <p className="mt-2 font-semibold text-faint text-micro uppercase tracking-[0.06em]">
                  Subject
                </p>
                <p className="truncate">{subject}</p>
              </Callout>
            )}
          </NodeCard>
        </ol>
      </div>
      <div className="absolute bottom-5 left-5 flex gap-0.5 rounded-tile border border-subtle bg-card p-0.5 narrow:left-4 short:bottom-3">
        <IconButton icon={ZoomIn} title="Zoom in" onClick={() => setZoom(clampZoom(zoom * ZOOM_STEP))} />
        <IconButton icon={ZoomOut} title="Zoom out" onClick={() => setZoom(clampZoom(zoom / ZOOM_STEP))} />
        <IconButton icon={Maximize} title="Maximise" onClick={fitToWindow} />
      </div>
      {!completedSteps.event && (
        <p className="pointer-events-none absolute bottom-5 left-1/2 flex -translate-x-1/2 items-center gap-2 whitespace-nowrap rounded-full bg-chrome px-4 py-2 text-chrome shadow-popover short:bottom-3">
          <Icon icon={UserPlus} size={15} />
          <span>
            Click <strong className="font-semibold text-amber">Event</strong> to start building
          </span>
        </p>
      )}
    </div>
  );
}

interface NodeCardProps {
  step: Step;
  kind: string;
  title: string;
  subtitle: string;
  isDone: boolean;
  onOpen: (step: Step) => void;
  /** A `Callout` above or below the card. */
  children?: ReactNode;
}

const NodeCard = ({ step, kind, title, subtitle, isDone, onOpen, children }: NodeCardProps) => (
  <li className="relative before:absolute before:top-1/2 before:right-full before:w-10 before:border-input before:border-t-2 before:border-dashed first:before:hidden not-first:ml-10">
    <button
      type="button"
      onClick={() => onOpen(step)}
      className={cn(
        "relative block w-55 rounded-card border p-4 text-left shadow-card hover:shadow-popover",
        STEP_CLASS[step],
      )}
    >
      <span className="block font-semibold text-micro uppercase tracking-[0.06em]">{kind}</span>
      <span className="block truncate font-bold text-[15px] leading-6">{title}</span>
      <span className="block truncate text-control leading-4">{subtitle}</span>
      {isDone && (
        <span className="absolute -top-2 -right-2 grid size-5.5 place-items-center rounded-full border-2 border-card bg-success text-on-brand">
          <Check aria-label="Done" size={12} strokeWidth={3} />
        </span>
      )}
    </button>
    {children}
  </li>
);

const CALLOUT_POSITION_CLASS = {
  above: "bottom-full mb-6 after:top-full",
  below: "top-full mt-6 after:bottom-full",
};

interface CalloutProps {
  position: keyof typeof CALLOUT_POSITION_CLASS;
  icon: typeof Mail;
  title: string;
  children: ReactNode;
}

const Callout = ({ position, icon, title, children }: CalloutProps) => (
  <div
    className={cn(
      "absolute inset-x-0 rounded-tile border border-subtle bg-card px-3 py-2.5 text-control text-primary after:absolute after:left-1/2 after:h-6 after:border-input after:border-l-2 after:border-dashed",
      CALLOUT_POSITION_CLASS[position],
    )}
  >
    <p className="flex items-center gap-1.5 font-semibold text-small text-subtle">
      <Icon icon={icon} size={14} />
      <span className="truncate">{title}</span>
    </p>
    {children}
  </div>
);
