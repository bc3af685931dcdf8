import { Inbox, type LucideIcon, Plus, RotateCw, SquareCheck, Star, Trash2 } from "lucide-react";
import type { RendererInput } from "@/contract/registry";
import { cn } from "@/ui/kit/cn";
import { HUE_CYCLE, HUES } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { formatNumber } from "@/ui/kit/numbers";
import { RoundButton } from "@/ui/kit/RoundButton";

export type TodoList = NonNullable<RendererInput<"todos.list">["filter"]>;

const LISTS: { id: TodoList; label: string; icon: LucideIcon }[] = [
  { id: "my", label: "My To-Do", icon: Inbox },
  { id: "important", label: "Important", icon: Star },
  { id: "recurring_master", label: "Recurring Master", icon: RotateCw },
  { id: "completed", label: "Completed", icon: SquareCheck },
  { id: "deleted", label: "Deleted", icon: Trash2 },
];

const ENTRY_CLASS =
  "flex h-8.5 w-full shrink-0 items-center gap-2.5 rounded-control px-2.5 text-left focus-visible:-outline-offset-2";
const STATE_CLASSES = {
  active: "bg-brand-tint font-semibold text-brand",
  idle: "text-muted hover:bg-header",
};

interface TodoRailProps {
  list: TodoList;
  onListChange: (list: TodoList) => void;
  /** How many to-dos the list shows. Undefined while they load. */
  count: number | undefined;
  tags: readonly string[];
  tag: string;
  onTagChange: (tag: string) => void;
  onAddTag: () => void;
}

export const TodoRail = ({ list, onListChange, count, tags, tag, onTagChange, onAddTag }: TodoRailProps) => (
  <nav
    aria-label="To-do lists"
    className="flex max-h-full w-56 shrink-0 flex-col gap-0.5 self-start overflow-y-auto rounded-card border border-faint bg-card p-2 shadow-card narrow:w-50"
  >
    <h2 className="px-2.5 font-semibold text-subtle text-tiny leading-6">To-Do</h2>
    {LISTS.map(({ id, label, icon }, index) => {
      const isActive = id === list;
      return (
        <button
          key={id}
          type="button"
          aria-current={isActive}
          onClick={() => onListChange(id)}
          className={cn(ENTRY_CLASS, isActive ? STATE_CLASSES.active : STATE_CLASSES.idle)}
        >
          <span className={HUES[HUE_CYCLE[index]].text}>
            <Icon icon={icon} size={15} />
          </span>
          {label}
          <span className="ml-auto font-medium font-mono text-small">
            {formatNumber(isActive ? count : 0)}
          </span>
        </button>
      );
    })}
    <div className="mt-2 flex items-center justify-between border-faint border-t pt-2 pl-2.5">
      <h2 className="font-semibold text-subtle text-tiny">Tags</h2>
      <RoundButton
        icon={Plus}
        size={26}
        iconSize={14}
        surface="bare"
        title="Add tag"
        aria-label="Add tag"
        onClick={onAddTag}
      />
    </div>
    {tags.map((option) => (
      <button
        key={option}
        type="button"
        aria-pressed={option === tag}
        onClick={() => onTagChange(option === tag ? "" : option)}
        className={cn(ENTRY_CLASS, option === tag ? STATE_CLASSES.active : STATE_CLASSES.idle)}
      >
        <span className="truncate">{option}</span>
      </button>
    ))}
  </nav>
);
