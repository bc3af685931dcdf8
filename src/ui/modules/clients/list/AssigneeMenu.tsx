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
  onChoose: (member: AssignableUser) => void;
}

/** Offers everybody whom the selected clients can be given to. */
export function AssigneeMenu({ disabled, onChoose }: AssigneeMenuProps) {
  const staff = useAssignableUsers();
  return (
    <DropdownMenu>
      <DropdownMenuTrigger>
        <SelectionButton disabled={disabled}>
          Assignee
          <Icon icon={ChevronDown} size={13} />
        </SelectionButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start">
        {staff.data?.map((member) => (
          <DropdownMenuItem key={member.id} onSelect={() => onChoose(member)}>
            {fullName(member)}
          </DropdownMenuItem>
        ))}
        {!staff.data?.length && (
          <QueryState query={staff} noun="team members">
            <DropdownMenuItem disabled>No team members found.</DropdownMenuItem>
          </QueryState>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
