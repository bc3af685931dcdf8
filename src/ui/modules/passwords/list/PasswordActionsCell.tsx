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
  /** Beside one client's passwords it needn't say whose they are. */
  isOfAllClients?: boolean;
}

/** What can be done with a password in its row. */
export function PasswordActionsCell({ row, onEdit, isOfAllClients = false }: PasswordActionsCellProps) {
  const { id, masterName, clientName, link } = row;
  const reveal = useRevealPasswordInToast(row, masterName, useRevealClientPassword());
  const removal = useSaving(useDeleteClientPassword().mutateAsync, {
    successMessage: "Password removed",
    errorTitle: "Could not remove password",
  });
  const name = isOfAllClients ? `${masterName} for ${clientName}` : masterName;
  const noun = isOfAllClients ? "" : " password";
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
        title={`Edit${noun}`}
        aria-label={`Edit password of ${name}`}
        onClick={() => onEdit(row)}
      />
      {isOfAllClients && (
        <IconButton
          icon={ArrowUpRight}
          title="Launch"
          aria-label={`Launch ${name}`}
          disabled={!isWebAddress(link)}
          onClick={() => window.open(link)}
        />
      )}
      <IconButton
        icon={isOfAllClients ? X : Trash2}
        title={`Delete${noun}`}
        aria-label={`Delete password of ${name}`}
        color="danger"
        disabled={removal.isSaving}
        onClick={() => removal.save(id)}
      />
    </div>
  );
}
