import type { ClientPassword } from "@/contract/clientPasswords";
import { useDeleteClientPassword, useRevealClientPassword } from "@/ui/data/clientPasswords";
import { useRevealInToast } from "@/ui/records/revealing";
import { useSaving } from "@/ui/records/useSaving";

export interface PasswordActions {
  reveal: (password: ClientPassword) => void;
  edit: (password: ClientPassword) => void;
  remove: (password: ClientPassword) => void;
}

/** What can be done with a password in its row. */
export function usePasswordActions(edit: PasswordActions["edit"]): PasswordActions {
  const reveal = useRevealInToast(useRevealClientPassword());
  const { save: remove } = useSaving(useDeleteClientPassword().mutateAsync, {
    done: "Password removed",
    failed: "Could not remove password",
  });
  return {
    reveal: (password) => reveal(password, password.masterName),
    edit,
    remove: ({ id }) => remove(id),
  };
}
