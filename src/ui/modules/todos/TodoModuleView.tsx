import { CalendarClock, Plus } from "lucide-react";
import { useMemo, useState } from "react";
import type { Todo } from "@/contract/todos";
import { useClientOptions } from "@/ui/data/clients";
import { useStaffFilterOptions } from "@/ui/data/team";
import { useTodos } from "@/ui/data/todos";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Select } from "@/ui/kit/fields/Select";
import { Icon } from "@/ui/kit/Icon";
import { VirtualList } from "@/ui/kit/tables/VirtualList";
import { compareNames } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { QueryState } from "@/ui/records/QueryState";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { AddTodoDialog } from "./AddTodoDialog";
import { type TodoList, TodoRail } from "./TodoRail";
import { TodoRow } from "./TodoRow";

const getAssignees = ({ assignees }: Todo) =>
  assignees.map(({ userId, displayName }) => ({ id: userId, name: displayName }));

/** The to-dos that the user has created, and those that are assigned to them. */
export function TodoModuleView() {
  const [list, setList] = useState<TodoList>("my");
  const [search, setSearch] = useState("");
  const [clientId, setClientId] = useState("");
  const [assigneeId, setAssigneeId] = useState("");
  const query = useTodos({
    filter: list,
    search: search || undefined,
    clientId: clientId || undefined,
    assigneeId: assigneeId || undefined,
  });
  const loadedTodos = query.data ?? [];
  const tags = [...new Set(loadedTodos.flatMap(({ tag }) => tag ?? []))].sort(compareNames);
  const [selectedTag, setSelectedTag] = useState("");
  const tag = tags.includes(selectedTag) ? selectedTag : "";
  const shownTodos = tag ? loadedTodos.filter((todo) => todo.tag === tag) : loadedTodos;
  const clientOptions = useClientOptions();
  // The other filters don't reduce these options. Otherwise, the selected assignee could disappear from them.
  const unfilteredTodos = useTodos({ filter: list }).data;
  const assigneeOptions = useStaffFilterOptions(
    useMemo(() => unfilteredTodos?.flatMap(getAssignees) ?? [], [unfilteredTodos]),
  );
  const entryDialog = useEntryDialog();
  const [focusesTagField, setFocusesTagField] = useState(false);
  const today = useToday();

  function addTodo(withTag: boolean) {
    setFocusesTagField(withTag);
    entryDialog.open();
  }
  const addButton = (
    <Button variant="primary" size="lg" onClick={() => addTodo(false)}>
      <Icon icon={Plus} size={14} />
      Add To-Do
    </Button>
  );

  return (
    <div className="flex min-h-0 flex-1 gap-4 px-5 pt-3 pb-5 narrow:gap-3 narrow:px-4 short:pt-2 short:pb-3">
      <TodoRail
        list={list}
        onListChange={setList}
        count={query.data && shownTodos.length}
        tags={tags}
        tag={tag}
        onTagChange={setSelectedTag}
        onAddTag={() => addTodo(true)}
      />
      <div className="flex min-w-0 flex-1 flex-col gap-3 short:gap-2">
        <div className="flex shrink-0 flex-wrap items-center gap-2">
          <SearchField value={search} onChange={setSearch} placeholder="Search to-dos…" />
          <div className="max-w-50 flex-[1_1_130px]">
            <Select
              aria-label="Filter by client"
              options={[{ value: "", label: "All Clients" }, ...clientOptions]}
              value={clientId}
              onValueChange={setClientId}
            />
          </div>
          <div className="max-w-50 flex-[1_1_130px]">
            <Select
              aria-label="Filter by assignee"
              options={[{ value: "", label: "All Assignees" }, ...assigneeOptions]}
              value={assigneeId}
              onValueChange={setAssigneeId}
            />
          </div>
          <div className="ml-auto">{addButton}</div>
        </div>
        <div className="flex min-h-0 flex-1 flex-col overflow-hidden rounded-card border border-faint bg-card shadow-card">
          {shownTodos.length > 0 ? (
            <VirtualList label="To-dos" rows={shownTodos}>
              {(todo) => <TodoRow todo={todo} today={today} />}
            </VirtualList>
          ) : (
            <div className="m-auto">
              <QueryState query={query} noun="to-dos">
                <EmptyState
                  icon={CalendarClock}
                  title="Ready to Tackle Your Day?"
                  description="Click 'Add To-Do' to create your first task and get organized!"
                  action={addButton}
                  size="lg"
                />
              </QueryState>
            </div>
          )}
        </div>
      </div>
      {entryDialog.dialog && <AddTodoDialog focusesTagField={focusesTagField} {...entryDialog.dialog} />}
    </div>
  );
}
