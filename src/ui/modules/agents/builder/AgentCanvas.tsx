import { Check, Mail, Maximize, UserPlus, Users, ZoomIn, ZoomOut } from "lucide-react";
import { type ReactNode, useRef } from "react";
import type { AgentModule } from "@/contract/constants/agents";
import { recipientLabels, triggerLabel } from "@/rules/agents/labels";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { useTabState } from "@/ui/navigation/useTabState";
import { type Agent, doneSteps, STEP_LOOKS, type Step } from "./steps";

const ZOOM_STEP = 1.2;
const SMALLEST = 0.4;
const LARGEST = 2;
const within = (zoom: number) => Math.min(LARGEST, Math.max(SMALLEST, zoom));

interface AgentCanvasProps {
  module: AgentModule;
  agent: Agent;
  onOpen: (step: Step) => void;
}

/** The four steps of an agent in a row, each leading to its dialog. */
export function AgentCanvas({ module, agent, onOpen }: AgentCanvasProps) {
  const { triggerEvent, recipientRoles, channel, subject } = agent;
  const done = doneSteps(agent);
  const event = triggerEvent && triggerLabel(module, triggerEvent);
  const recipients = recipientLabels(recipientRoles);

  const [zoom, setZoom] = useTabState("zoom", 1);
  const canvas = useRef<HTMLDivElement>(null);
  const steps = useRef<HTMLOListElement>(null);
  function fit() {
    const { width, height } = steps.current!.getBoundingClientRect();
    const { clientWidth, clientHeight } = canvas.current!;
    setZoom(within(zoom * Math.min(clientWidth / width, clientHeight / height)));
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
            // An event that the catalogue has no name for goes by its id, which is no title.
            title={event !== triggerEvent ? event : "Select Event"}
            subtitle={event ? `When: ${event}` : "Click to choose a trigger event"}
            isDone={done.event}
            onOpen={onOpen}
          />
          <NodeCard
            step="recipients"
            kind="Recipient"
            title="Select Recipients"
            subtitle={recipients || "Click to set who gets notified"}
            isDone={done.recipients}
            onOpen={onOpen}
          >
            {done.recipients && (
              <Callout place="above" icon={Users} title="Team">
                <p className="truncate">{recipients}</p>
              </Callout>
            )}
          </NodeCard>
          <NodeCard
            step="channel"
            kind="Channel"
            title={channel ? "Email" : "Select Channel"}
            subtitle={channel ? "Email" : "Click to choose delivery channel"}
            isDone={done.channel}
            onOpen={onOpen}
          />
          <NodeCard
            step="action"
            kind="Action"
            title="Configure Action"
            subtitle={done.action ? subject : "Click to write the message"}
            isDone={done.action}
            onOpen={onOpen}
          >
            {done.channel && done.action && (
              <Callout
                place="below"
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
        <IconButton icon={ZoomIn} title="Zoom in" onClick={() => setZoom(within(zoom * ZOOM_STEP))} />
        <IconButton icon={ZoomOut} title="Zoom out" onClick={() => setZoom(within(zoom / ZOOM_STEP))} />
        <IconButton icon={Maximize} title="Maximise" onClick={fit} />
      </div>
      {!done.event && (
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
  /** What hangs off it. */
  children?: ReactNode;
}

const NodeCard = ({ step, kind, title, subtitle, isDone, onOpen, children }: NodeCardProps) => (
  <li className="relative before:absolute before:top-1/2 before:right-full before:w-10 before:border-input before:border-t-2 before:border-dashed first:before:hidden not-first:ml-10">
    <button
      type="button"
      onClick={() => onOpen(step)}
      className={cn(
        "relative block w-55 rounded-card border p-4 text-left shadow-card hover:shadow-popover",
        STEP_LOOKS[step],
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

const PLACES = {
  above: "bottom-full mb-6 after:top-full",
  below: "top-full mt-6 after:bottom-full",
};

interface CalloutProps {
  place: keyof typeof PLACES;
  icon: typeof Mail;
  title: string;
  children: ReactNode;
}

const Callout = ({ place, icon, title, children }: CalloutProps) => (
  <div
    className={cn(
      "absolute inset-x-0 rounded-tile border border-subtle bg-card px-3 py-2.5 text-control text-primary after:absolute after:left-1/2 after:h-6 after:border-input after:border-l-2 after:border-dashed",
      PLACES[place],
    )}
  >
    <p className="flex items-center gap-1.5 font-semibold text-small text-subtle">
      <Icon icon={icon} size={14} />
      <span className="truncate">{title}</span>
    </p>
    {children}
  </div>
);
