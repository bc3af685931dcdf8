import { useId } from "react";
import type { ClientContact } from "@/contract/clientContacts";
import { NO_CLIENT_PORTAL } from "@/contract/constants/portal";
import { useAuthStore } from "@/ui/data/authStore";
import { useUpdateClientContact } from "@/ui/data/clientContacts";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { useSavedToggle } from "@/ui/records/useSavedToggle";

/** Allows a contact to sign in to the client portal. This requires an e-mail address. */
export function PortalAccessToggle({ contact }: { contact: ClientContact }) {
  const switchId = useId();
  const hasClientPortal = useAuthStore((state) => state.hasClientPortal);
  const update = useUpdateClientContact();
  const accessToggle = useSavedToggle(
    contact.hasPortalAccess,
    (hasPortalAccess) => update.mutateAsync({ id: contact.id, hasPortalAccess }),
    {
      successMessage: (hasPortalAccess) =>
        hasPortalAccess
          ? {
              title: "Portal access granted",
              body: hasClientPortal
                ? `${contact.email} can now sign in to the client portal.`
                : NO_CLIENT_PORTAL,
            }
          : "Portal access revoked",
      errorTitle: "Could not update portal access",
    },
  );

  return (
    <label
      htmlFor={switchId}
      className="flex shrink-0 items-center gap-2 text-faint"
      title={contact.email ? undefined : "Add an email to enable portal access"}
    >
      <ToggleSwitch
        id={switchId}
        size="sm"
        aria-label="Client Portal Access"
        checked={accessToggle.isOn}
        disabled={!contact.email || accessToggle.isSaving}
        onCheckedChange={accessToggle.toggle}
      />
      Portal access
    </label>
  );
}
