import { Mail, Pencil, Phone, Trash2, Users } from "lucide-react";
import { useState } from "react";
import type { ClientContact } from "@/contract/clientContacts";
import { useAuthStore } from "@/ui/data/authStore";
import { useClientContactsList, useDeleteClientContact } from "@/ui/data/clientContacts";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { SectionCard } from "@/ui/kit/SectionCard";
import { formatMobile, fullName, nameInitials } from "@/ui/kit/text";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { AddContactDialog } from "./AddContactDialog";
import { PortalAccessToggle } from "./PortalAccessToggle";

const formatDesignation = ({ designation, din }: ClientContact) =>
  `${designation ?? ""}${din ? ` · DIN ${din}` : ""}`;

/** The client's contacts, and whether they can sign in to the client portal. */
export function ContactsTab({ clientId }: { clientId: string }) {
  const query = useClientContactsList(clientId);
  const hasClientPortal = useAuthStore((state) => state.hasClientPortal);
  const contacts = query.data ?? [];
  const contactRemoval = useSaving(useDeleteClientContact().mutateAsync, {
    successMessage: "Contact removed",
    errorTitle: "Could not remove contact",
  });
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();
  const editedContact = contacts.find(({ id }) => id === editedId);

  return (
    <SectionCard
      icon={Users}
      hue="blue"
      title="Contacts"
      count={query.data?.length}
      actions={
        <Button size="sm" variant="primary" onClick={() => setIsAdding(true)}>
          + Add contact
        </Button>
      }
    >
      {contacts.length > 0 ? (
        <ul className="@container">
          {contacts.map((contact) => (
            <li key={contact.id} className="flex items-center gap-3 border-faintest border-t px-4 py-3">
              <Avatar size={38} initials={nameInitials(contact)} />
              <div className="min-w-0 flex-1">
                <p className="flex items-center gap-2">
                  <span className="truncate font-semibold text-primary">{fullName(contact)}</span>
                  {contact.isPrimary && <Badge variant="blue">Primary</Badge>}
                </p>
                <p className="truncate text-subtle">{formatDesignation(contact)}</p>
              </div>
              {/* In a narrow list, the mobile number is below the e-mail address, to leave space for the name. */}
              <div className="flex min-w-0 gap-x-3 @max-[760px]:basis-50 @max-[760px]:flex-col">
                <p className="flex min-w-0 w-55 items-center gap-2">
                  {contact.email && (
                    <>
                      <Icon icon={Mail} size={14} color="faint" />
                      <span className="truncate" title={contact.email}>
                        {contact.email}
                      </span>
                    </>
                  )}
                </p>
                <p className="flex w-40 shrink-0 items-center gap-2 font-mono text-small narrow:w-34">
                  {contact.mobile && (
                    <>
                      <Icon icon={Phone} size={14} color="faint" />
                      <span className="truncate">{formatMobile(contact.mobile)}</span>
                    </>
                  )}
                </p>
              </div>
              <PortalAccessToggle contact={contact} />
              <div className="flex shrink-0">
                <IconButton icon={Pencil} title="Edit contact" onClick={() => setEditedId(contact.id)} />
                <IconButton
                  icon={Trash2}
                  color="danger"
                  title="Remove contact"
                  disabled={contactRemoval.isSaving}
                  onClick={() => contactRemoval.save(contact.id)}
                />
              </div>
            </li>
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="contacts">
          <EmptyState
            icon={Users}
            title="No contacts added"
            description={`Add directors, partners or accountants you deal with at this client.${
              hasClientPortal ? " Turn on Client Portal Access to let them sign in." : ""
            }`}
          />
        </QueryState>
      )}
      {isAdding && <AddContactDialog clientId={clientId} onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={editedContact} noun="contact">
        {(contact) => (
          <AddContactDialog clientId={clientId} editing={contact} onClose={() => setEditedId(undefined)} />
        )}
      </OpenRecord>
    </SectionCard>
  );
}
