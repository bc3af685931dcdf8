import { ArrowUpRight, Eye, Pencil, Trash2, X } from "lucide-react";
import type { ClientPassword } from "@/contract/clientPasswords";
import { useDeleteClientPassword, useRevealClientPassword } from "@/ui/data/clientPasswords";
import { IconButton } from "@/ui/kit/IconButton";
import { isWebAddress } from "@/ui/kit/WebLink";
import { useRevealPasswordInToast } from "@/ui/records/revealPassword";
import { useSaving } from "@/ui/records/useSaving";

interface PasswordActionsCellProps {
  row: ClientPassword;
  onEdit: (password: ClientPassword) => void;
  /** Whether the row is in the register of all clients, where the labels must contain the client's name. */
  isInRegister?: boolean;
}

export function PasswordActionsCell({ row, onEdit, isInRegister = false }: PasswordActionsCellProps) {
  const { id, masterName, clientName, link } = row;
  const reveal = useRevealPasswordInToast(row, masterName, useRevealClientPassword());
  const removal = useSaving(useDeleteClientPassword().mutateAsync, {
    successMessage: "Password removed",
    errorTitle: "Could not remove password",
  });
  const name = isInRegister ? `${masterName} for ${clientName}` : masterName;
  const titleEnding = isInRegister ? "" : " password";
  return (
    <div className="flex justify-end">
      <IconButton
        icon={Eye}
        title="Reveal password"
        aria-label={`Reveal password of ${name}`}
        disabled={reveal.isSaving}
        onClick={reveal.show}
      />
      <IconButton
        icon={Pencil}
        title={`Edit${titleEnding}`}
        aria-label={`Edit password of ${name}`}
        onClick={() => onEdit(row)}
      />
      {isInRegister && (
        <IconButton
          icon={ArrowUpRight}
          title="Launch"
          aria-label={`Launch ${name}`}
          disabled={!isWebAddress(link)}
          onClick={() => window.open(link)}
        />
      )}
      <IconButton
        icon={isInRegister ? X : Trash2}
        title={`Delete${titleEnding}`}
        aria-label={`Delete password of ${name}`}
        color="danger"
        disabled={removal.isSaving}
        onClick={() => removal.save(id)}
      />
    </div>
  );
}
