import { Eye, EyeOff, KeyRound, Pencil, Trash2 } from "lucide-react";
import { useState } from "react";
import type { ClientPassword } from "@/contract/clientPasswords";
import {
  useClientPasswords,
  useDeleteClientPassword,
  useRevealClientPassword,
} from "@/ui/data/clientPasswords";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconButton } from "@/ui/kit/IconButton";
import { WebLink } from "@/ui/kit/WebLink";
import { AddPasswordDialog } from "@/ui/modules/passwords/form/AddPasswordDialog";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { HIDDEN_PASSWORD, useRevealedPassword } from "@/ui/records/revealPassword";
import { useSaving } from "@/ui/records/useSaving";
import { PanelHeading } from "./PanelHeading";

/** The client's stored passwords, which staff members need to file returns. */
export function PasswordTab({ clientId }: { clientId: string }) {
  const query = useClientPasswords(clientId);
  const passwords = query.data ?? [];
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();
  const removal = useSaving(useDeleteClientPassword().mutateAsync, {
    successMessage: "Password deleted",
    errorTitle: "Could not delete password",
  });
  return (
    <>
      <PanelHeading title={query.data ? `Passwords (${passwords.length})` : "Passwords"}>
        <Button size="sm" onClick={() => setIsAdding(true)}>
          Add
        </Button>
      </PanelHeading>
      {passwords.length > 0 ? (
        <ul>
          {passwords.map((password) => (
            <Credential
              key={password.id}
              password={password}
              isRemoving={removal.isSaving}
              onEdit={() => setEditedId(password.id)}
              onRemove={() => removal.save(password.id)}
            />
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="passwords">
          <EmptyState icon={KeyRound} hue="red" title="No passwords stored for this client yet." />
        </QueryState>
      )}
      {isAdding && <AddPasswordDialog initialClientId={clientId} onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={passwords.find(({ id }) => id === editedId)} noun="password">
        {(password) => (
          <AddPasswordDialog
            initialClientId={clientId}
            editing={password}
            onClose={() => setEditedId(undefined)}
          />
        )}
      </OpenRecord>
    </>
  );
}

interface CredentialProps {
  password: ClientPassword;
  isRemoving: boolean;
  onEdit: () => void;
  onRemove: () => void;
}

function Credential({ password, isRemoving, onEdit, onRemove }: CredentialProps) {
  const { masterName, link, username, remark } = password;
  const revealedPassword = useRevealedPassword(password, useRevealClientPassword());
  const isShown = revealedPassword.password !== undefined;
  const toggleLabel = isShown ? "Hide" : "Reveal";
  return (
    <li className="wrap-anywhere border-faintest py-2.5 not-last:border-b">
      <header className="flex items-center">
        <h3 className="min-w-0 flex-1 truncate font-semibold text-primary">{masterName}</h3>
        <IconButton
          icon={Pencil}
          title="Edit password"
          aria-label={`Edit password of ${masterName}`}
          onClick={onEdit}
        />
        <IconButton
          icon={Trash2}
          color="danger"
          title="Delete password"
          aria-label={`Delete password of ${masterName}`}
          disabled={isRemoving}
          onClick={onRemove}
        />
      </header>
      {link && (
        <p className="flex">
          <WebLink address={link} />
        </p>
      )}
      <p>
        Username: <span className="font-mono">{username}</span>
      </p>
      <p className="flex items-center gap-1">
        <span className="min-w-0">
          Password:{" "}
          <span className="whitespace-pre-wrap font-mono">
            {revealedPassword.password ?? HIDDEN_PASSWORD}
          </span>
        </span>
        <IconButton
          icon={isShown ? EyeOff : Eye}
          title={toggleLabel}
          aria-label={`${toggleLabel} password of ${masterName}`}
          disabled={revealedPassword.isRevealing}
          onClick={revealedPassword.toggle}
        />
      </p>
      {remark && <p className="text-small text-subtle">{remark}</p>}
    </li>
  );
}
