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
import { EmptyText, SidebarSection } from "./SidebarSection";

export function LinkTaskSection({ invoiceId, clientId }: { invoiceId: string; clientId: string }) {
  const links = useInvoiceTaskLinks(invoiceId);
  const tasks = useClientTasks(clientId).data;
  const linkedTaskIds = new Set(links.data?.map(({ taskId }) => taskId));
  const removal = useSaving(useRemoveInvoiceTaskLink().mutateAsync, { errorTitle: "Could not unlink task" });
  return (
    <LinkSection
      icon={Link}
      noun="task"
      query={links}
      link={useAddInvoiceTaskLink(invoiceId).mutateAsync}
      options={
        tasks
          ?.filter(({ id }) => !linkedTaskIds.has(id))
          .map(({ id, name }) => ({ value: id, label: name })) ?? OPTIONS_NOT_LOADED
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
              disabled={removal.isSaving}
              onClick={() => removal.save(id)}
            />
          </li>
        ))}
      </ul>
    </LinkSection>
  );
}

export function LinkUserSection({ invoiceId }: { invoiceId: string }) {
  const links = useInvoiceUserLinks(invoiceId);
  const staffOptions = useAssignableOptions();
  const linkedUserIds = new Set(links.data?.map(({ userId }) => userId));
  const removal = useSaving(useRemoveInvoiceUserLink().mutateAsync, { errorTitle: "Could not unlink user" });
  return (
    <LinkSection
      icon={Users}
      noun="user"
      query={links}
      link={useAddInvoiceUserLink(invoiceId).mutateAsync}
      options={
        staffOptions === OPTIONS_NOT_LOADED
          ? staffOptions
          : staffOptions.filter(({ value }) => !linkedUserIds.has(value))
      }
    >
      <ul className="flex flex-wrap gap-1.5">
        {links.data?.map(({ id, userName, userInitials }) => (
          <li key={id} className="group/person relative">
            <Avatar initials={userInitials} title={userName} />
            <span className="absolute -top-1 -right-1 rounded-full bg-card opacity-0 shadow-card focus-within:opacity-100 group-hover/person:opacity-100">
              <RemoveButton
                label={`Unlink ${userName}`}
                disabled={removal.isSaving}
                onClick={() => removal.save(id)}
              />
            </span>
          </li>
        ))}
      </ul>
    </LinkSection>
  );
}

interface LinkSectionProps {
  icon: ComponentProps<typeof SidebarSection>["icon"];
  noun: "task" | "user";
  query: ComponentProps<typeof QueryState>["query"] & { data: readonly unknown[] | undefined };
  link: (id: string) => Promise<unknown>;
  /** The tasks or users that aren't linked yet. */
  options: readonly SelectOption[];
  children: ReactNode;
}

function LinkSection({ icon, noun, query, link, options, children }: LinkSectionProps) {
  const [isSelectOpen, setIsSelectOpen] = useState(false);
  const linking = useSaving(link, {
    errorTitle: `Could not link ${noun}`,
    close: () => setIsSelectOpen(false),
  });
  const title = noun === "task" ? "Link Task" : "Link User";
  const addButton = useRef<HTMLButtonElement>(null);
  const focusFallback = useFocusFallback(() => (isSelectOpen ? undefined : addButton.current));
  return (
    <SidebarSection
      icon={icon}
      title={title}
      action={
        <AddButton
          ref={addButton}
          label={title}
          isOpen={isSelectOpen}
          onClick={() => setIsSelectOpen(!isSelectOpen)}
        />
      }
    >
      {query.data?.length ? (
        children
      ) : (
        <QueryState query={query} noun={`linked ${noun}s`}>
          {!isSelectOpen && <EmptyText>{`No ${noun}s linked.`}</EmptyText>}
        </QueryState>
      )}
      {isSelectOpen && (
        <div {...focusFallback} className="mt-2">
          <SearchableSelect
            placeholder={`Select a ${noun}…`}
            options={options}
            disabled={linking.isSaving}
            value=""
            onValueChange={linking.save}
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

/** Opens and closes the form that adds an entry to a section. */
export const AddButton = ({ label, isOpen, ...button }: AddButtonProps) => (
  <IconButton icon={Plus} title={label} aria-expanded={isOpen} className="-mr-1.5" {...button} />
);

interface RemoveButtonProps {
  label: string;
  disabled: boolean;
  onClick: () => void;
}

/** Removes an entry without asking for confirmation. */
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
