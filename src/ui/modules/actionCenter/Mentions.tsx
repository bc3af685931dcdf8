import { Inbox, ShieldCheck } from "lucide-react";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconTile } from "@/ui/kit/IconTile";

const PLANNED_FEATURES = [
  { title: "Centralized Mentions", hint: "See every @mention across the workspace in one place." },
  { title: "Quick Responses", hint: "Reply without leaving the Action Center." },
  { title: "Real-time Updates", hint: "New mentions appear the moment they happen." },
];

/** Always empty, because users can't mention each other yet. */
export const Mentions = () => (
  <div className="m-auto w-full max-w-220">
    <EmptyState
      icon={Inbox}
      size="lg"
      title="No @Mentions Yet!"
      description="Mentions across leads, clients, service, tasks and DSC register appear here."
    />
    <ul className="grid grid-cols-3 gap-3">
      {PLANNED_FEATURES.map(({ title, hint }) => (
        <li key={title} className="rounded-card border border-faint bg-card px-4 py-3 shadow-card">
          <IconTile icon={ShieldCheck} hue="blue" size={34} />
          <p className="mt-2 font-semibold text-primary">{title}</p>
          <p className="text-small text-subtle">{hint}</p>
        </li>
      ))}
    </ul>
  </div>
);
