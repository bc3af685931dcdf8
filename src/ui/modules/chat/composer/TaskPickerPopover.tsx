import { useMemo, useState } from "react";
import type { ChatParticipant } from "@/contract/chat";
import { useTasks } from "@/ui/data/tasks";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { SingleLineName } from "@/ui/kit/SingleLineName";
import { QueryState } from "@/ui/records/QueryState";
import { PickerPopover } from "./PickerPopover";
import { filterTaggableTasks, groupByMonth } from "./taggableTasks";

interface TaskPickerPopoverProps {
  /** The participant whose open tasks are offered. */
  participant?: ChatParticipant;
  clientId: string | null;
  onSelect: (taskId: string) => void;
  onClose: () => void;
}

/** Lists the tasks that can be tagged, by the month in which they are due. */
export function TaskPickerPopover({ participant, clientId, onSelect, onClose }: TaskPickerPopoverProps) {
  const query = useTasks();
  const [search, setSearch] = useState("");
  const taggableTasks = useMemo(
    () => filterTaggableTasks(query.data ?? [], { participant, clientId }),
    [query.data, participant, clientId],
  );
  const participantNoun = participant && (participant.type === "contact" ? "client" : "person");
  const searchText = search.toLowerCase();
  const months = groupByMonth(taggableTasks.filter(({ name }) => name.toLowerCase().includes(searchText)));
  return (
    <PickerPopover label="Tasks" onClose={onClose}>
      <div className="flex">
        <SearchField
          ref={focusElement}
          value={search}
          onChange={setSearch}
          placeholder={
            participantNoun ? `Search this ${participantNoun}'s pending tasks` : "Search tasks to tag"
          }
          width={400}
        />
      </div>
      <div className="mt-1 max-h-80 overflow-y-auto short:max-h-48">
        {months.map(({ key, label, tasks }) => (
          <section key={key}>
            <h4 className="sticky top-0 bg-card px-2 font-semibold text-subtle text-tiny leading-7">
              {label}
            </h4>
            <ul>
              {tasks.map(({ id, name, businessName }) => (
                <li key={id} className="[contain-intrinsic-height:auto_42px] [content-visibility:auto]">
                  <button
                    type="button"
                    onClick={() => onSelect(id)}
                    className="w-full rounded-control px-2 py-1 text-left -outline-offset-2 hover:bg-header"
                  >
                    <span className="block truncate text-primary leading-4.5">
                      <SingleLineName name={name} />
                    </span>
                    <span className="block truncate text-small text-subtle">{businessName}</span>
                  </button>
                </li>
              ))}
            </ul>
          </section>
        ))}
        {months.length === 0 && (
          <QueryState query={query} noun="tasks">
            <p role="status" className="px-2 py-4 text-center text-faint">
              {participantNoun ? `No pending tasks for this ${participantNoun}.` : "No tasks found."}
            </p>
          </QueryState>
        )}
      </div>
    </PickerPopover>
  );
}

const focusElement = (field: HTMLInputElement | null) => field?.focus();
