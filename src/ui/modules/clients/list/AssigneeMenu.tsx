import { ChevronDown } from "lucide-react";
import type { AssignableUser } from "@/contract/team";
import { useAssignableUsers } from "@/ui/data/team";
import { Icon } from "@/ui/kit/Icon";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { fullName } from "@/ui/kit/text";
import { QueryState } from "@/ui/records/QueryState";
import { SelectionButton } from "@/ui/records/SelectionBar";

interface AssigneeMenuProps {
  disabled: boolean;
  onSelect: (member: AssignableUser) => void;
}

/** Lists the staff members to whom the selected clients can be assigned. */
export function AssigneeMenu({ disabled, onSelect }: AssigneeMenuProps) {
  const staffQuery = useAssignableUsers();
  return (
    <DropdownMenu>
      <DropdownMenuTrigger>
        <SelectionButton disabled={disabled}>
          Assignee
          <Icon icon={ChevronDown} size={13} />
        </SelectionButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start">
        {staffQuery.data?.map((member) => (
          <DropdownMenuItem key={member.id} onSelect={() => onSelect(member)}>
            {fullName(member)}
          </DropdownMenuItem>
        ))}
        {!staffQuery.data?.length && (
          <QueryState query={staffQuery} noun="team members">
            <DropdownMenuItem disabled>No team members found.</DropdownMenuItem>
          </QueryState>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
