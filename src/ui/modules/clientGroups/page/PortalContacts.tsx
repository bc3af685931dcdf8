import { Plus, Trash2, User } from "lucide-react";
import { use, useRef, useState } from "react";
import type { ClientGroup } from "@/contract/clientGroups";
import { NO_CLIENT_PORTAL } from "@/contract/constants/portal";
import { useAuthStore } from "@/ui/data/authStore";
import {
  useClientGroupPortalContacts,
  useCreateClientGroupPortalContact,
  useDeleteClientGroupPortalContact,
} from "@/ui/data/clientGroups";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { SectionCard } from "@/ui/kit/SectionCard";
import { formatMobile, fullName, nameInitials } from "@/ui/kit/text";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { OpenRecordContext, UnavailableRecordNote } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { TextField } from "@/ui/records/RecordFields";
import { useDraftForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const contactFields = fieldsFor<"clientGroups.createPortalContact">()({
  firstName: "",
  lastName: "",
  email: "",
  mobile: "",
});

/** Contacts who can see all clients of a group in the client portal. */
export function PortalContacts({ group }: { group: ClientGroup }) {
  const { id: groupId, isPartlySeen } = group;
  const query = useClientGroupPortalContacts(groupId);
  const contacts = query.data ?? [];
  const form = useDraftForm(contactFields, `client group ${groupId} contact`);
  const [isAdding, setIsAdding] = useState(form.isChanged);
  const addButton = useRef<HTMLButtonElement>(null);
  // When the form closes, the focus must not move to the first "Remove" button, which another Enter would press.
  const focusFallback = useFocusFallback(() => (isAdding ? undefined : addButton.current));
  const { unavailableReason } = use(OpenRecordContext);
  const hasClientPortal = useAuthStore((state) => state.hasClientPortal);
  const create = useCreateClientGroupPortalContact();
  const creation = useSaving(() => create.mutateAsync({ groupId, ...form.filledValues() }), {
    successMessage: ({ firstName }) => ({
      title: "Portal contact added",
      body: `${firstName} now has portal access to every client in this group.${hasClientPortal ? "" : ` ${NO_CLIENT_PORTAL}`}`,
    }),
    errorTitle: "Could not add portal contact",
    form,
    close: () => {
      form.discard();
      setIsAdding(false);
    },
  });
  const removal = useSaving(useDeleteClientGroupPortalContact().mutateAsync, {
    errorTitle: "Could not remove portal contact",
  });

  function handleAddContact() {
    const { firstName, email } = form.values;
    if (firstName.trim() && email.trim()) return creation.save();
    useToastStore.getState().push({ title: "First name and email are required", tone: "danger" });
  }

  return (
    <SectionCard
      icon={User}
      hue="purple"
      title="Portal Contacts"
      subtitle="A person added here gets client-portal access to every client currently in this group — kept in sync automatically as clients are added or removed."
      className="shrink-0"
      actions={
        !isPartlySeen && (
          <Button ref={addButton} size="sm" aria-expanded={isAdding} onClick={() => setIsAdding(!isAdding)}>
            <Icon icon={Plus} size={13} />
            Add Contact
          </Button>
        )
      }
    >
      {isAdding && (
        <form
          {...focusFallback}
          noValidate
          className="border-faintest border-t bg-tint p-4"
          onSubmit={(event) => {
            event.preventDefault();
            handleAddContact();
          }}
        >
          <FieldGrid>
            <TextField form={form} name="firstName" label="First Name" required />
            <TextField form={form} name="lastName" label="Last Name" />
            <TextField form={form} name="email" label="Email" type="email" required />
            <TextField form={form} name="mobile" label="Mobile" mono />
          </FieldGrid>
          <div className="mt-3 flex justify-end gap-2">
            {unavailableReason && <UnavailableRecordNote reason={unavailableReason} />}
            <Button size="sm" onClick={() => setIsAdding(false)}>
              Cancel
            </Button>
            <Button
              size="sm"
              variant="primary"
              type="submit"
              disabled={creation.isSaving || !!unavailableReason}
            >
              {creation.isSaving ? "Adding…" : "Add Contact"}
            </Button>
          </div>
        </form>
      )}
      {contacts.length > 0 ? (
        <ul>
          {contacts.map((contact) => (
            <li key={contact.id} className="flex items-center gap-3 border-faintest border-t px-4 py-2.5">
              <Avatar size={34} initials={nameInitials(contact).toUpperCase()} />
              <div className="min-w-0">
                <p className="flex items-center gap-2">
                  <span className="truncate font-semibold text-primary">{fullName(contact)}</span>
                  <Badge variant="info">Portal Access</Badge>
                </p>
                <p className="truncate text-small text-subtle">
                  {contact.email} {contact.mobile && `· ${formatMobile(contact.mobile)}`}
                </p>
              </div>
              {!isPartlySeen && (
                <Button
                  size="sm"
                  variant="ghost"
                  className="ml-auto"
                  aria-label={`Remove ${fullName(contact)}`}
                  disabled={removal.isSaving}
                  onClick={() => removal.save(contact.id)}
                >
                  <Icon icon={Trash2} size={13} />
                  Remove
                </Button>
              )}
            </li>
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="portal contacts">
          <EmptyState icon={User} title="No portal contacts yet" />
        </QueryState>
      )}
    </SectionCard>
  );
}
