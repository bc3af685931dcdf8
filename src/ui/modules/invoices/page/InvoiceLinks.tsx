import { Link, Plus, Users, X } from "lucide-react";
import { type ComponentProps, type ReactNode, type Ref, useRef, useState } from "react";
import {
  useAddInvoiceTaskLink,
  useAddInvoiceUserLink,
  useInvoiceTaskLinks,
  useInvoiceUserLinks,
  useRemoveInvoiceTaskLink,
  useRemoveInvoiceUserLink,
} from "@/ui/data/invoiceLinks";
import { useClientTasks } from "@/ui/data/tasks";
import { useAssignableOptions } from "@/ui/data/team";
import { Avatar } from "@/ui/kit/Avatar";
import { SearchableSelect } from "@/ui/kit/fields/SearchableSelect";
import { OPTIONS_NOT_LOADED, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { SingleLineName } from "@/ui/kit/SingleLineName";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { Nothing, SidebarSection } from "./SidebarSection";

/** The client's work that the document is about. */
export function TaskLinks({ invoiceId, clientId }: { invoiceId: string; clientId: string }) {
  const links = useInvoiceTaskLinks(invoiceId);
  const tasks = useClientTasks(clientId).data;
  const linked = new Set(links.data?.map(({ taskId }) => taskId));
  const removing = useSaving(useRemoveInvoiceTaskLink().mutateAsync, { errorTitle: "Could not unlink task" });
  return (
    <Links
      icon={Link}
      noun="task"
      query={links}
      add={useAddInvoiceTaskLink(invoiceId).mutateAsync}
      offered={
        tasks?.filter(({ id }) => !linked.has(id)).map(({ id, name }) => ({ value: id, label: name })) ??
        OPTIONS_NOT_LOADED
      }
    >
      <ul className="grid justify-items-start gap-1.5">
        {links.data?.map(({ id, taskName }) => (
          <li
            key={id}
            className="flex max-w-full items-center gap-1.5 rounded-full bg-search px-2 text-secondary text-small leading-6"
          >
            <span className="truncate" title={taskName}>
              #<SingleLineName name={taskName} />
            </span>
            <RemoveButton
              label={`Unlink ${taskName}`}
              disabled={removing.isSaving}
              onClick={() => removing.save(id)}
            />
          </li>
        ))}
      </ul>
    </Links>
  );
}

/** Who of the firm looks after the document. */
export function UserLinks({ invoiceId }: { invoiceId: string }) {
  const links = useInvoiceUserLinks(invoiceId);
  const people = useAssignableOptions();
  const linked = new Set(links.data?.map(({ userId }) => userId));
  const removing = useSaving(useRemoveInvoiceUserLink().mutateAsync, { errorTitle: "Could not unlink user" });
  return (
    <Links
      icon={Users}
      noun="user"
      query={links}
      add={useAddInvoiceUserLink(invoiceId).mutateAsync}
      offered={people === OPTIONS_NOT_LOADED ? people : people.filter(({ value }) => !linked.has(value))}
    >
      <ul className="flex flex-wrap gap-1.5">
        {links.data?.map(({ id, userName, userInitials }) => (
          <li key={id} className="group/person relative">
            <Avatar initials={userInitials} title={userName} />
            <span className="absolute -top-1 -right-1 rounded-full bg-card opacity-0 shadow-card focus-within:opacity-100 group-hover/person:opacity-100">
              <RemoveButton
                label={`Unlink ${userName}`}
                disabled={removing.isSaving}
                onClick={() => removing.save(id)}
              />
            </span>
          </li>
        ))}
      </ul>
    </Links>
  );
}

interface LinksProps {
  icon: ComponentProps<typeof SidebarSection>["icon"];
  noun: "task" | "user";
  query: ComponentProps<typeof QueryState>["query"] & { data: readonly unknown[] | undefined };
  add: (id: string) => Promise<unknown>;
  /** What isn't linked yet. */
  offered: readonly SelectOption[];
  children: ReactNode;
}

function Links({ icon, noun, query, add, offered, children }: LinksProps) {
  const [isPicking, setIsPicking] = useState(false);
  const adding = useSaving(add, { errorTitle: `Could not link ${noun}`, close: () => setIsPicking(false) });
  const title = noun === "task" ? "Link Task" : "Link User";
  const addButton = useRef<HTMLButtonElement>(null);
  const focusFallback = useFocusFallback(() => (isPicking ? undefined : addButton.current));
  return (
    <SidebarSection
      icon={icon}
      title={title}
      action={
        <AddButton
          ref={addButton}
          label={title}
          isOpen={isPicking}
          onClick={() => setIsPicking(!isPicking)}
        />
      }
    >
      {query.data?.length ? (
        children
      ) : (
        <QueryState query={query} noun={`linked ${noun}s`}>
          {!isPicking && <Nothing>{`No ${noun}s linked.`}</Nothing>}
        </QueryState>
      )}
      {isPicking && (
        <div {...focusFallback} className="mt-2">
          <SearchableSelect
            placeholder={`Select a ${noun}…`}
            options={offered}
            disabled={adding.isSaving}
            value=""
            onValueChange={adding.save}
          />
        </div>
      )}
    </SidebarSection>
  );
}

interface AddButtonProps {
  ref: Ref<HTMLButtonElement>;
  label: string;
  isOpen: boolean;
  onClick: () => void;
}

/** Opens and closes what adds to a section. */
export const AddButton = ({ label, isOpen, ...button }: AddButtonProps) => (
  <IconButton icon={Plus} title={label} aria-expanded={isOpen} className="-mr-1.5" {...button} />
);

interface RemoveButtonProps {
  label: string;
  disabled: boolean;
  onClick: () => void;
}

/** A cross that acts at once. */
export const RemoveButton = ({ label, disabled, onClick }: RemoveButtonProps) => (
  <button
    type="button"
    title={label}
    aria-label={label}
    disabled={disabled}
    className="grid size-4 shrink-0 place-items-center rounded-full text-faint enabled:hover:text-danger"
    onClick={onClick}
  >
    <Icon icon={X} size={12} />
  </button>
);
