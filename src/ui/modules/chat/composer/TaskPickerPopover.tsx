import { useMemo, useState } from "react";
import type { ChatParticipant } from "@/contract/chat";
import { useTasks } from "@/ui/data/tasks";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { SingleLineName } from "@/ui/kit/SingleLineName";
import { QueryState } from "@/ui/records/QueryState";
import { PickerPopover } from "./PickerPopover";
import { groupByMonth, tasksToTag } from "./taskChoice";

interface TaskPickerPopoverProps {
  /** With whom the user talks. */
  person?: ChatParticipant;
  clientId: string | null;
  onSelect: (taskId: string) => void;
  onClose: () => void;
}

/** What the other one has to do, or what is done for him, by the month in which it is due. */
export function TaskPickerPopover({ person, clientId, onSelect, onClose }: TaskPickerPopoverProps) {
  const query = useTasks();
  const [search, setSearch] = useState("");
  const offered = useMemo(
    () => tasksToTag(query.data ?? [], { person, clientId }),
    [query.data, person, clientId],
  );
  const whose = person && (person.type === "contact" ? "client" : "person");
  const wanted = search.toLowerCase();
  const months = groupByMonth(offered.filter(({ name }) => name.toLowerCase().includes(wanted)));
  return (
    <PickerPopover label="Tasks" onClose={onClose}>
      <div className="flex">
        <SearchField
          ref={focusNow}
          value={search}
          onChange={setSearch}
          placeholder={whose ? `Search this ${whose}'s pending tasks` : "Search tasks to tag"}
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
              {whose ? `No pending tasks for this ${whose}.` : "No tasks found."}
            </p>
          </QueryState>
        )}
      </div>
    </PickerPopover>
  );
}

const focusNow = (field: HTMLInputElement | null) => field?.focus();
