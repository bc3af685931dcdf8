import type { Person } from "@/rules/tasks/taskPeople";
import { Avatar } from "@/ui/kit/Avatar";
import { personInitials } from "@/ui/kit/text";

const MAX_AVATARS = 3;

/** Overlapping avatars of the first people in the list. */
export const PeopleStack = ({ people }: { people: readonly Person[] }) => (
  <span className="flex max-[1200px]:hidden">
    {people.slice(0, MAX_AVATARS).map(({ id, name }) => (
      <Avatar
        key={id}
        size={30}
        initials={personInitials(name)}
        title={name}
        className="shadow-[0_0_0_2px_var(--surface-tint)] not-first:-ml-1"
      />
    ))}
    {people.length === 0 && (
      <span className="grid size-7.5 place-items-center rounded-full border border-popover border-dashed text-faint">
        —
      </span>
    )}
  </span>
);
