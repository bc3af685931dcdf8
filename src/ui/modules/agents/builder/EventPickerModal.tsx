import { useState } from "react";
import { AGENT_TRIGGER_EVENTS_BY_MODULE, type AgentModule } from "@/contract/constants/agents";
import { MODULE_LABEL } from "@/rules/agents/labels";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { RadioRow } from "./RadioRow";
import { StepDialog } from "./StepDialog";

/** Events that the server doesn't detect yet. */
const COMING_SOON_EVENTS = ["task.nameOrDescriptionUpdated", "task.dueDateChanged", "task.priorityChanged"];

interface EventPickerModalProps {
  module: AgentModule;
  triggerEvent: string;
  onConfirm: (triggerEvent: string) => void;
  onClose: () => void;
}

export function EventPickerModal({ module, triggerEvent, onConfirm, onClose }: EventPickerModalProps) {
  const [chosenEvent, setChosenEvent] = useState(triggerEvent);
  const [search, setSearch] = useState("");
  const searchText = search.trim().toLowerCase();
  const events = AGENT_TRIGGER_EVENTS_BY_MODULE[module].filter(({ label }) =>
    label.toLowerCase().includes(searchText),
  );
  return (
    <StepDialog
      onClose={onClose}
      title="Configure Trigger"
      subtitle={`Module: ${MODULE_LABEL[module]}`}
      width={480}
      hasUnsavedInput={chosenEvent !== triggerEvent}
      confirmLabel="Select Recipients →"
      canConfirm={chosenEvent !== ""}
      onConfirm={() => onConfirm(chosenEvent)}
    >
      <h3 className="mb-2 font-semibold text-secondary text-small">Select Trigger Event</h3>
      <div className="mb-2 flex">
        <SearchField value={search} onChange={setSearch} placeholder="Search triggers..." width={480} />
      </div>
      {events.length === 0 && (
        <p className="py-4 text-center text-faint wrap-anywhere">No triggers match "{search}".</p>
      )}
      <div role="radiogroup" aria-label="Trigger event" className="-mx-2.5 max-h-80 overflow-y-auto">
        {events.map(({ id, label }) => (
          <RadioRow
            key={id}
            name="triggerEvent"
            isChosen={id === chosenEvent}
            onChoose={() => setChosenEvent(id)}
            isComingSoon={COMING_SOON_EVENTS.includes(id)}
          >
            {label}
          </RadioRow>
        ))}
      </div>
    </StepDialog>
  );
}
